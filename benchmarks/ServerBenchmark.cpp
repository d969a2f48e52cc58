/*
 * Compares how long calls to the development server take for one player and for twenty at once.
 * Play logs a player in and times its calls one by one; PlayersAtOnce runs it first alone, then on
 * twenty threads against the same server, and reports the medians and the longest wait.
 */
#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <thread>
#include <vector>

#include "devserver/Server.h"
#include "tests/TemporaryFolder.h"
#include "tests/devserver/Caller.h"

// While 20 players change something at once, each waits at most three times as long as one alone.
namespace DevServer {
namespace {

using Times = std::vector<double>;  // Milliseconds.

// Takes a copy, because nth_element reorders. For an even number it gives the upper of the two
// middle values: of 40 times, the one at index 20. The list must not be empty.
double Median(Times times) {
    std::ranges::nth_element(times, times.begin() + static_cast<std::ptrdiff_t>(times.size() / 2));
    return times[times.size() / 2];
}

Times Play(const std::string& address, const std::string& name) {
    constexpr int Calls = 40;
    Caller player(address);
    player.LogIn(name);
    Times times;
    for (int step = 0; step < Calls; ++step) {
        // Each call is timed from sending to its answer; connecting and logging in stay outside.
        const auto start = std::chrono::steady_clock::now();
        player.Call("User", "updateTutorialProgressEntry", {JsonObject{{"type", "main"}, {"stepID", step}}});
        times.push_back(std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count());
    }
    return times;
}

void PlayersAtOnce(benchmark::State& state) {
    constexpr size_t Players = 20;
    const TemporaryFolder folder;
    const Server server({.State = folder.Path});
    for (auto step : state) {
        const double alone = Median(Play(server.Address(), "alone"));
        // Sized before the threads start: each writes only its own element and the vector never
        // grows, so no lock is needed.
        std::vector<Times> times(Players);
        {
            // The jthreads join at the end of this block. Without it the times would be read below
            // while players are still writing them.
            std::vector<std::jthread> players;
            for (size_t player = 0; player < Players; ++player) {
                players.emplace_back(
                    [&, player] { times[player] = Play(server.Address(), "player " + std::to_string(player)); });
            }
        }
        Times all;
        for (const Times& each : times) all.insert(all.end(), each.begin(), each.end());
        state.counters["alone, ms"] = alone;
        // The median of 20 x 40 = 800 calls. With 2 ms alone, up to 6 ms keeps the limit.
        state.counters["together, ms"] = Median(all);
        state.counters["longest, ms"] = std::ranges::max(all);
    }
}
BENCHMARK(PlayersAtOnce)->Iterations(1)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace DevServer
