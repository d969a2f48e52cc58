#include <benchmark/benchmark.h>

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

// The way from nothing to the player's park, with everything in the file cache. Until the managers have started it
// takes at most 1.3 times the frames that its rules ask for, and up to the park at most 0.4 seconds of the main thread.
namespace Verantis::Core {
namespace {

constexpr double FrameSeconds = 1.0 / 30;

// One for each answer that the next step waits for: cache date, version, settings, content, login, start data. One in
// which the content is seen to be there, and one for each phase of the managers.
constexpr double NeededFrames = 6 + 1 + 4;

struct Run {
    int FramesToManagers = 0;
    int FramesToPark = 0;
    double Milliseconds = 0;  // Of the main thread. Pictures are decoded beside it.
};

Run Start(const DevServer::Server& server, const std::filesystem::path& data, int furtherFrames = 0) {
    const double begin = Pavilo::ProcessorMilliseconds();
    ClientOptions options;
    options.Headless = true;
    options.Server = server.Address();
    options.Data = data;
    options.Device = "benchmark";
    Client client(options, CONTENT_FOLDER "/builtin", Client::Player::Absent);
    Engine::Application& application = client.Application;
    application.GetRenderer().DrawsFrames = false;  // The graphics card's work.

    Run run;
    Service<IMessageBus>()->Subscribe<AllInitializedMessage>(
        &application.GetInterface(), [&run](const auto&) { run.FramesToManagers = run.FramesToPark; });
    const Engine::SceneObject& loading = Engine::Need(application.GetInterface().Host().FindBelow("LoadingScreen"));
    for (; loading.ActiveInHierarchy(); ++run.FramesToPark) {
        application.Step(FrameSeconds);
        application.GetHttp().Wait(0.003);  // The back end answers at once.
    }
    run.Milliseconds = Pavilo::ProcessorMilliseconds() - begin;
    for (int frame = 0; frame < furtherFrames; ++frame) application.Step(FrameSeconds);
    return run;
}

void WarmStart(benchmark::State& state) {
    Engine::SetLogSilent(true);
    const auto data = std::filesystem::temp_directory_path() / "zoo-start-benchmark";
    std::filesystem::remove_all(data);
    const DevServer::Server server({.Content = CONTENT_FOLDER "/cdn"});
    Start(server, data, 2000);  // Fills the cache.
    Run run;
    for (auto _ : state) run = Start(server, data);
    state.counters["share_of_needed_frames"] = run.FramesToManagers / NeededFrames;
    state.counters["frames_to_park"] = run.FramesToPark;
    state.counters["processor_ms"] = run.Milliseconds;
    std::filesystem::remove_all(data);
}
BENCHMARK(WarmStart)->Unit(benchmark::kMillisecond)->Iterations(5);

}  // namespace
}  // namespace Verantis::Core
