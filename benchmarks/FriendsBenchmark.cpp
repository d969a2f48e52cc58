#include <benchmark/benchmark.h>

#include <algorithm>

#include "benchmarks/ProcessorTime.h"
#include "devserver/World.h"
#include "social/friends/FriendMessages.h"
#include "social/friends/FriendsWindow.h"
#include "tests/Game.h"

// A thousand friends are listed within two frames of their arrival, and turning the pages never takes a frame longer
// than 33 ms of processor time, rasterising aside.
namespace Verantis::Pavilo {
namespace {

std::vector<FriendPointer> ThousandFriends() {
    std::vector<FriendPointer> friends;
    for (int id = 1; id <= 1000; ++id) {
        friends.push_back(std::make_shared<IFriend>(IFriend{.Id = id,
                                                            .State = FriendState::Accepted,
                                                            .JobsOpen = JobsForStar,
                                                            .Level = id % 30 + 1,
                                                            .Name = "Friend " + std::to_string(id),
                                                            .AvatarId = 100 + id % 30}));
    }
    return friends;
}

void ListThousandFriends(benchmark::State& state) {
    Game game({.Width = 64, .Height = 36});
    game.Start();
    game.Wait(20);  // Content still arrives.
    auto& bus = game.Service<IMessageBus>();
    Engine::Object sender;
    const std::vector<FriendPointer> friends = ThousandFriends();
    benchmark::Counter& longest = state.counters["longest_ms"];
    benchmark::Counter& frames = state.counters["frames"];
    const auto step = [&] { longest = std::max(longest.value, ProcessorMilliseconds([&] { game.Step(); })); };
    for (auto _ : state) {
        bus.Publish(OpenWindow<FriendsWindow>(&sender));
        game.Wait(1);
        bus.Publish(FriendsChangedMessage(&sender, friends, 1000, 1000));
        for (int frame = 1; !game.ShowsText("Friend 8"); ++frame) {
            step();
            frames = std::max(frames.value, 1.0 * frame);
        }
        for (int page = 0; page < 5; ++page) {
            game.Tap("Friends/NextButton");
            for (int frame = 0; frame < 15; ++frame) step();
        }
        bus.Publish(CloseCurrentWindowMessage(&sender));
        game.Wait(1);
    }
}
BENCHMARK(ListThousandFriends)->Unit(benchmark::kMillisecond)->Iterations(5);

}  // namespace
}  // namespace Verantis::Pavilo
