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

// A guild of 100 shows its members without a frame over 33 ms of processor time, rasterising aside.
namespace Verantis::Pavilo {
namespace {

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

void OpenGuildOfHundred(benchmark::State& state) {
    Game game({.Width = 64, .Height = 36, .Device = "member"});
    Caller(game.Server.Address()).LogIn("member");
    game.Server.Visit([](DevServer::World& world) {
        DevServer::JsonObject& player = world.GetPlayer(world.Players().back()).Change();
        DevServer::Object(player, "account")["username_validated"] = true;
        DevServer::Object(player, "level")["xp"] = DevServer::ExperienceOf(10);
        const DevServer::JsonObject guild{{"name", "The Hundred"}, {"language", "english"}, {"founder", 0}};
        DevServer::Guild::Found(world, guild, world.Now()).Join(world.Players().back(), DevServer::Rank::Leader);
    });
    game.Server.AddFault(
        {.Kind = DevServer::FaultKind::Change, .Call = "user.getNotifications", .Times = -1, .Message = "[]"});
    game.Start();
    game.Wait(20);  // Content still arrives.
    game.Server.AddFault({.Kind = DevServer::FaultKind::Change,
                          .Call = "guild.getGuildMembers",
                          .Times = -1,
                          .Message = HundredMembers()});
    auto& bus = game.Service<IMessageBus>();
    auto& guilds = game.Service<GuildManager>();
    benchmark::Counter& longest = state.counters["longest_ms"];
    for (auto _ : state) {
        bus.Publish(OpenWindow<GuildWindowBase>(&guilds));
        game.Until("the members", [&] {
            longest = std::max(longest.value, ProcessorMilliseconds([&] { game.Step(); }));
            return game.Shows("GuildMemberViewModel");
        });
        bus.Publish(CloseCurrentWindowMessage(&guilds));
        game.Wait(1);
    }
}
BENCHMARK(OpenGuildOfHundred)->Unit(benchmark::kMillisecond)->Iterations(10);

}  // namespace
}  // namespace Verantis::Pavilo
