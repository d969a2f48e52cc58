/*
 * Measures the longest frame while a friends window opens with a thousand entries and its first
 * pages are turned. The answer of the development server is replaced by ThousandFriends, so no
 * such friends need to exist there. Each round opens the window, steps until the entries are
 * shown, leafs through five pages and closes it again.
 */
#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <thread>

#include "benchmarks/ProcessorTime.h"
#include "engine/widgets/PageView.h"
#include "social/friends/FriendsWindow.h"
#include "tests/Game.h"

// A thousand friends arrive, are shown and leafed through without a frame over 33 ms of processor time, rasterising
// aside.
namespace Verantis::Pavilo {
namespace {

// Levels run from 1 to 30 and avatars from 100 to 129, both repeating every 30 friends: friend
// 1000 has level 11 and avatar 110.
std::string ThousandFriends() {
    std::vector<Json> friends;
    for (int id = 1; id <= 1000; ++id) {
        friends.push_back(Json::Object({{"id", id},
                                        {"state", 1},
                                        {"username", "Friend " + std::to_string(id)},
                                        {"level", id % 30 + 1},
                                        {"avatar_id", 100 + id % 30},
                                        {"jobs_open", 10}}));
    }
    return Json::Object({{"data", Json::List(friends)}, {"total", 1000}, {"friend_jobs", 1000}}).Compact();
}

void ListThousandFriends(benchmark::State& state) {
    Game game({.Width = 64, .Height = 36});
    game.Start();
    game.Wait(20);  // Content still arrives.
    game.Server.AddFault({.Kind = DevServer::FaultKind::Change,
                          .Call = "friends.getFriends",
                          .Times = -1,
                          .Message = ThousandFriends()});
    auto& bus = game.Service<IMessageBus>();
    Engine::Object sender;
    // A reference into the counters, so the maximum grows over all rounds and is reported without
    // a last assignment.
    benchmark::Counter& longest = state.counters["longest_ms"];
    const auto step = [&] { longest = std::max(longest.value, ProcessorMilliseconds([&] { game.Step(); })); };
    for (auto _ : state) {
        bus.Publish(OpenWindow<FriendsWindow>(&sender));
        while (!game.Shows("FriendViewModel/Taken")) {
            step();
            // Lies outside the step, so waiting doesn't count as work of a frame.
            std::this_thread::sleep_for(std::chrono::milliseconds(1));  // The back end answers.
        }
        auto& list = Engine::Need(game.Find("FriendsWindow/Pages")->Get<Engine::PageView>());
        // Guards against measuring a short list: a thousand friends on 100 pages make ten a page.
        if (list.PageCount() < 100) return state.SkipWithError("They are not all there.");
        for (int page = 1; page <= 5; ++page) {
            list.TurnTo(page);
            for (int frame = 0; frame < 15; ++frame) step();
        }
        bus.Publish(CloseCurrentWindowMessage(&sender));
        game.Wait(3);
    }
}
BENCHMARK(ListThousandFriends)->Unit(benchmark::kMillisecond)->Iterations(5);

}  // namespace
}  // namespace Verantis::Pavilo
