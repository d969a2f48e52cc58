#include "backend/GameConstants.h"

#include "tests/backend/BackendRun.h"

using namespace Verantis::Core;

namespace {

TEST(GameConstants, TellsNumbersFromTexts) {
    DevServer::Server server{{}};
    BackendRun run(server);
    auto& constants = dynamic_cast<GameConstants&>(run.Get<IGameConstants>());
    EXPECT_THROW(Const::GetNumber("a"), std::out_of_range);
    run.Get<UtilService>().getGameConstantsTable.Prime(Engine::Json::Parse(
        R"({"a": [5, 6], "b": [0.25], "c": ["12.5"], "d": ["abc"], "e": [true], "f": [], "g": ["1,500"]})"));
    constants.Initialize();
    const std::pair<const char*, float> numbers[] = {{"a", 5}, {"b", 0.25F}, {"c", 12.5F}, {"e", 0}, {"g", 1500}};
    for (const auto& [key, number] : numbers) EXPECT_EQ(Const::GetNumber(key), number) << key;
    EXPECT_EQ(Const::GetString("d"), "abc");
    EXPECT_FALSE(Const::HasString("c"));
    EXPECT_FALSE(Const::Has("f") || Const::HasString("f"));
    EXPECT_THROW(Const::GetNumber("d"), std::out_of_range);
}

}  // namespace
