/*
 * Checks how the table of constants is read as numbers and texts, and how labels appear or stay
 * hidden by it. The first test primes the table and initializes the service by hand; the second
 * starts a client that gets its constants from the server.
 */
#include "backend/GameConstants.h"

#include "engine/layout/Layouts.h"
#include "engine/widgets/Interface.h"
#include "tests/Game.h"
#include "tests/backend/BackendRun.h"

using namespace Verantis::Core;

namespace {

TEST(GameConstants, TellsNumbersFromTexts) {
    DevServer::Server server{{}};
    BackendRun run(server);
    auto& constants = dynamic_cast<GameConstants&>(run.Get<IGameConstants>());
    EXPECT_THROW(Const::GetNumber("a"), std::out_of_range);
    // Primed before Initialize, which so finds its answer at once. The first entry of a list
    // counts, so "a" is 5. The texts "12.5" and "1,500" are read as 12.5 and 1500, true becomes 0,
    // and an empty list makes no constant.
    run.Get<UtilService>().getGameConstantsTable.Prime(Engine::Json::Parse(
        R"({"a": [5, 6], "b": [0.25], "c": ["12.5"], "d": ["abc"], "e": [true], "f": [], "g": ["1,500"]})"));
    constants.Initialize();
    const std::pair<const char*, float> numbers[] = {{"a", 5}, {"b", 0.25F}, {"c", 12.5F}, {"e", 0}, {"g", 1500}};
    for (const auto& [key, number] : numbers) EXPECT_EQ(Const::GetNumber(key), number) << key;
    EXPECT_EQ(Const::GetString("d"), "abc");
    // A text that can be read as a number is a number only, while "abc" is a text only and throws
    // when asked for as a number.
    EXPECT_FALSE(Const::HasString("c"));
    EXPECT_TRUE(Const::Has("a") && Const::Has("d"));
    EXPECT_FALSE(Const::Has("f"));
    EXPECT_THROW(Const::GetNumber("d"), std::out_of_range);
}

TEST(GameConstants, ShowWhatTheySwitchOn) {
    Game game;
    const auto add = [](const std::string& constant) {
        Engine::Application& client = Engine::Application::Current();
        client.GetLayouts()
            .Read("<Label name='" + constant + "' view='EnableOnGameconstant' gameConstantName='" + constant + "'/>")
            .Instantiate(client.GetInterface());
    };
    // Added before the start, so the labels have to follow constants that come later. A name that
    // the table doesn't know counts as switched off.
    add("guild_min_level");
    add("prime_offer_hide_discount_label");
    add("unknown");
    game.Start();
    EXPECT_TRUE(game.Shows("guild_min_level"));
    EXPECT_FALSE(game.Shows("prime_offer_hide_discount_label"));
    EXPECT_FALSE(game.Shows("unknown"));
}

}  // namespace
