/*
 * Measures the longest frame while the guild window opens on one of its tabs. OpenGuildTab does
 * the work for three benchmarks, which differ in the tab and in the element whose appearance ends
 * a round. It first prepares the player and his guild on the development server, then starts the
 * game, and only then opens and closes the window round by round.
 */
#include <benchmark/benchmark.h>

#include <algorithm>

#include "benchmarks/ProcessorTime.h"
#include "devserver/World.h"
#include "devserver/calls/Level.h"
#include "devserver/guilds/Guild.h"
#include "social/guilds/GuildManager.h"
#include "social/guilds/GuildWindow.h"
#include "tests/Game.h"
#include "tests/devserver/Caller.h"

// A guild of 100 shows its members without a frame over 33 ms of processor time, rasterising aside; neither do a wall
// full of the longest notes and the list of all guilds.
namespace Verantis::Pavilo {
namespace {

// Member 1 is the leader, all others are plain members. The list lies in a "data" within another
// "data", beside the donation flag.
std::string HundredMembers() {
    constexpr int Size = 100;
    std::vector<Json> members;
    for (int id = 1; id <= Size; ++id) {
        members.push_back(Json::Object({{"id", id},
                                        {"username", "Member " + std::to_string(id)},
                                        {"rank", id == 1 ? "leader" : "member"},
                                        {"level", id % 30 + 1},
                                        {"avatar_id", 100 + id % 30}}));
    }
    return Json::Object({{"data", Json::Object({{"data", Json::List(members)}, {"donation", false}})}}).Compact();
}

void OpenGuildTab(benchmark::State& state, GuildWindowTab tab, const char* shown) {
    Game game({.Width = 64, .Height = 36, .Device = "member"});
    // Logs in under the device name that the game uses, so that the player exists in the world
    // before the game starts and can be changed there.
    Caller(game.Server.Address()).LogIn("member");
    game.Server.Visit([](DevServer::World& world) {
        DevServer::JsonObject& player = world.GetPlayer(world.Players().back()).Change();
        // The player gets a validated name and the experience of level 10 before he joins the
        // guild as its leader.
        DevServer::Object(player, "account")["username_validated"] = true;
        DevServer::Object(player, "level")["xp"] = DevServer::ExperienceOf(10);
        const DevServer::JsonObject guild{{"name", "The Hundred"}, {"language", "english"}, {"founder", 0}};
        DevServer::Guild founded = DevServer::Guild::Found(world, guild, world.Now());
        founded.Join(world.Players().back(), DevServer::Rank::Leader);
        constexpr int Notes = 200;
        constexpr size_t Letters = 500;
        // 200 notes of 500 letters make 100,000 letters. An unbroken run of w has no space at
        // which a line could be wrapped.
        for (int note = 0; note < Notes; ++note) founded.Shout(world.Players().back(), std::string(Letters, 'w'));
    });
    // Set before the start, so that the first request for notifications already gets an empty
    // list.
    game.Server.AddFault(
        {.Kind = DevServer::FaultKind::Change, .Call = "user.getNotifications", .Times = -1, .Message = "[]"});
    game.Start();
    game.Wait(20);  // Content still arrives.
    // Only one player joins the guild above; the hundred members exist in this answer alone.
    game.Server.AddFault({.Kind = DevServer::FaultKind::Change,
                          .Call = "guild.getGuildMembers",
                          .Times = -1,
                          .Message = HundredMembers()});
    auto& bus = game.Service<IMessageBus>();
    auto& guilds = game.Service<GuildManager>();
    benchmark::Counter& longest = state.counters["longest_ms"];
    const auto action = std::make_shared<GuildWindowAction>();
    action->TabType = tab;
    for (auto _ : state) {
        bus.Publish(OpenWindow<GuildWindowBase>(&guilds, action));
        // The condition itself steps the game, so each of its frames is timed until the element
        // shows. The maximum is kept over all rounds.
        game.Until(shown, [&] {
            longest = std::max(longest.value, ProcessorMilliseconds([&] { game.Step(); }));
            return game.Shows(shown);
        });
        bus.Publish(CloseCurrentWindowMessage(&guilds));
        game.Wait(1);
    }
}
void OpenGuildOfHundred(benchmark::State& state) {
    OpenGuildTab(state, GuildWindowTab::Overview, "GuildMemberViewModel");
}
void OpenWall(benchmark::State& state) { OpenGuildTab(state, GuildWindowTab::Shoutbox, "GuildShoutboxEntry"); }
void OpenAllGuilds(benchmark::State& state) { OpenGuildTab(state, GuildWindowTab::Highscore, "GuildHighscoreEntry"); }
BENCHMARK(OpenGuildOfHundred)->Unit(benchmark::kMillisecond)->Iterations(10);
BENCHMARK(OpenWall)->Unit(benchmark::kMillisecond)->Iterations(10);
BENCHMARK(OpenAllGuilds)->Unit(benchmark::kMillisecond)->Iterations(10);

}  // namespace
}  // namespace Verantis::Pavilo
