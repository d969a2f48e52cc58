#include <benchmark/benchmark.h>

#include <algorithm>
#include <filesystem>

#include "benchmarks/ProcessorTime.h"
#include "client/Client.h"
#include "core/Initializer.h"
#include "core/ServiceLocator.h"
#include "devserver/Server.h"
#include "engine/base/Log.h"
#include "engine/device/Http.h"
#include "engine/draw/Renderer.h"
#include "engine/widgets/Interface.h"
#include "tests/Folders.h"

// The way from nothing to the player's park, with everything in the file cache. Until the managers have started it
// takes at most 1.3 times the frames that its rules ask for, and up to the park at most 0.4 seconds of the main thread.
// No frame after the first takes longer than 33 ms, rasterising aside, also when all content arrives for the first
// time.
namespace Verantis::Core {
namespace {

constexpr double FrameSeconds = 1.0 / 30;

// One for each answer that the next step waits for: cache date, version, settings, content, login, start data. One in
// which the content is seen to be there, and one for each phase of the managers. The first phase lasts until the
// catalogue of cards has come, the third answer after the login.
constexpr double NeededFrames = 6 + 1 + 4 + 3;

struct Run {
    int FramesToManagers = 0;
    int FramesToPark = 0;
    double Milliseconds = 0;  // Of the main thread. Pictures are decoded beside it.
    double LongestFrame = 0;  // After the first, which brings the interface.
};

Run Start(const DevServer::Server& server, const std::filesystem::path& data, int furtherFrames = 0) {
    const double begin = Pavilo::ProcessorMilliseconds();
    ClientOptions options;
    options.Headless = true;
    options.Server = server.Address();
    options.Data = data;
    options.Device = "benchmark";
    options.Width = 64;  // So small that rasterising costs nothing.
    options.Height = 36;
    Client client(options, ContentFolder("builtin"), Client::Player::Absent);
    Engine::Application& application = client.Application;

    Run run;
    const auto step = [&] {
        const double milliseconds = Pavilo::ProcessorMilliseconds([&] { application.Step(FrameSeconds); });
        if (run.FramesToPark > 0) run.LongestFrame = std::max(run.LongestFrame, milliseconds);
    };
    Service<IMessageBus>()->Subscribe<AllInitializedMessage>(
        &application.GetInterface(), [&run](const auto&) { run.FramesToManagers = run.FramesToPark; });
    const Engine::SceneObject& loading = Engine::Need(application.GetInterface().Host().FindBelow("LoadingScreen"));
    for (; loading.ActiveInHierarchy(); ++run.FramesToPark) {
        step();
        application.GetHttp().Wait(FrameSeconds);  // The back end answers within a frame.
    }
    run.Milliseconds = Pavilo::ProcessorMilliseconds() - begin;
    for (int frame = 0; frame < furtherFrames; ++frame) {
        step();
        application.GetHttp().Wait(0.003);
    }
    return run;
}

void WarmStart(benchmark::State& state) {
    Engine::SetLogSilent(true);
    const auto data = std::filesystem::temp_directory_path() / "zoo-start-benchmark";
    std::filesystem::remove_all(data);
    const DevServer::Server server({.Content = ContentFolder("cdn")});
    const Run cold = Start(server, data, 2000);  // Fills the cache.
    Run run;
    for (auto _ : state) run = Start(server, data);
    state.counters["share_of_needed_frames"] = run.FramesToManagers / NeededFrames;
    state.counters["frames_to_park"] = run.FramesToPark;
    state.counters["processor_ms"] = run.Milliseconds;
    state.counters["longest_ms"] = run.LongestFrame;
    state.counters["longest_ms_cold"] = cold.LongestFrame;
    std::filesystem::remove_all(data);
}
BENCHMARK(WarmStart)->Unit(benchmark::kMillisecond)->Iterations(5);

}  // namespace
}  // namespace Verantis::Core
