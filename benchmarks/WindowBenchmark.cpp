#include <benchmark/benchmark.h>

#include "benchmarks/ProcessorTime.h"
#include "engine/app/Application.h"
#include "engine/draw/Renderer.h"
#include "tests/Game.h"

// Below an open window the park is a picture: without a graphics card such a frame takes at most half as long as one of
// the park.
namespace Verantis::Pavilo {
namespace {

void DrawWindow(benchmark::State& state) {
    Game game;
    game.Start();
    Engine::Application::Current().GetRenderer().DrawsFrames = true;
    game.Wait(5);  // Its pictures arrive.
    const auto measure = [&] { return ProcessorMilliseconds([&] { game.Step(60); }) / 60; };
    const double park = measure();
    game.Tap("AdvisorButton");
    game.Wait(2);
    double window = 0;
    for (auto _ : state) window = measure();
    state.counters["park_ms"] = park;
    state.counters["window_ms"] = window;
    state.counters["ratio"] = window / park;
}
BENCHMARK(DrawWindow)->Unit(benchmark::kMillisecond)->Iterations(5);

}  // namespace
}  // namespace Verantis::Pavilo
