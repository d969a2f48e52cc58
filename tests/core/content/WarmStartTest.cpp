/*
 * Starts whole games against a development server and looks at the calls which that server
 * received, to learn what a client keeps between starts, across a restart and at its end. Games
 * that are given the same data folder share what was stored there. The last test has the server
 * change its answers, so that incomplete ones reach the client and must not be kept.
 */
#include <gmock/gmock.h>

#include "backend/IGameConstants.h"
#include "core/DBCache.h"
#include "engine/app/Application.h"
#include "park/definitions/IFactoryManager.h"
#include "park/objects/KindFactories.h"
#include "tests/Game.h"
#include "tests/TemporaryFolder.h"

namespace {

using namespace Verantis::Core;
using namespace Verantis::Pavilo;
using DevServer::FaultKind;
using testing::Contains;
using testing::Not;

constexpr const char* Kept[] = {"util.getLocalizationPart", "util.getGameConstantsTable",
                                "util.getDownloadableAssetSize"};

TEST(WarmStart, FetchesNothingThatTheFirstStartHasKept) {
    const TemporaryFolder data;
    int port = 0;
    // The first start passes port 0 and then notes the port that the server really got, so the
    // second finds its server under the same address. The folder outlives both games, while each
    // game ends with its call of the lambda.
    const auto start = [&] {
        Game game({.Data = data.Path, .Port = port});
        game.Start();
        game.Wait(2);
        const std::string& address = game.Server.Address();
        // The last colon is the one before the port; the scheme may have one too.
        port = std::stoi(address.substr(address.rfind(':') + 1));
        return game.Server.Received();
    };
    const auto first = start();
    const auto second = start();
    for (const char* call : Kept) {
        EXPECT_THAT(first, Contains(call));
        EXPECT_THAT(second, Not(Contains(call)));
    }
}

TEST(WarmStart, FetchesNothingAgainInTheSameRun) {
    Game game;
    game.Start();
    game.Wait(2);
    const size_t before = game.Server.Received().size();
    game.Restart();
    std::vector<std::string> again = game.Server.Received();
    // The server's list goes on growing over the restart, so the calls from before it are cut off.
    again.erase(again.begin(), again.begin() + static_cast<int>(before));
    for (const char* call : Kept) EXPECT_THAT(again, Not(Contains(call)));
}

TEST(WarmStart, KeepsAlsoWhatCameJustBeforeTheEnd) {
    Game game;
    game.Start();
    DBCache::Instance().InsertFile(DBCache::Table::Assets, DBCache::Content::Text, "a cat", "cat.txt");
    // Nothing waits between the insertion and the end, so a write that is still pending has to be
    // finished or remain readable.
    Engine::Application::Current().Quitting();
    EXPECT_EQ(DBCache::Instance().FetchFile(DBCache::Table::Assets, DBCache::Content::Text, "cat.txt"), "a cat");
}

// Whatever the stored answers lack would be missing on this device at every start.
TEST(WarmStart, KeepsNoAnswerThatLacksSomething) {
    const TemporaryFolder data;
    const auto start = [&](const char* constants, const std::vector<const char*>& prototypes) {
        Game game({.Data = data.Path});
        // The message is laid over the real answer: a null takes a member away, and an empty
        // object leaves the constants as they are.
        game.Server.AddFault({.Kind = FaultKind::Change, .Call = "util.getGameConstantsTable", .Message = constants});
        for (const char* lacking : prototypes) {
            game.Server.AddFault({.Kind = FaultKind::Change, .Call = "park.getGamePrototypes", .Message = lacking});
        }
        game.Start();
        game.Wait(6);  // Until the park is simulated.
        EXPECT_FALSE(game.Service<IFactoryManager>().GetFactory<AnimalFactory>()->Templates.GetTemplates().empty());
        const bool knowsGuilds = Const::Has("guild_min_level");
        EXPECT_FALSE(Const::HasReachedLevel("lost_min_level"));
        // The answers must be gathered here, as the game and its server end with the lambda.
        return std::pair(knowsGuilds, game.Server.Received());
    };
    const char* const onlyLions = R"({"animals": [{"id": 1, "game_object_type": "lion", "card_id": 101}]})";
    const char* const someMissing = R"({"guild_min_level": null, "park_money_cap": null, "park_money_pin_cap": null})";
    EXPECT_FALSE(start(someMissing, {R"({"animals": null})", onlyLions}).first);
    const auto [knowsGuilds, received] = start("{}", {});
    EXPECT_TRUE(knowsGuilds);
    EXPECT_THAT(received, Contains("park.getGamePrototypes")) << "the park has others";
    // The second start got its constants unchanged, and still the third has to ask for them again.
    EXPECT_THAT(start("{}", {}).second, Contains("util.getGameConstantsTable")) << "one was missing";
}

}  // namespace
