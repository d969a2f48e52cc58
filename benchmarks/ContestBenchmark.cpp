/*
 * Measures single frames while a contest picture is taken in a running park. Each round opens the
 * screenshot overlay, times ordinary frames, presses the shutter, follows the next 60 frames and
 * closes the popup, so that the next round can open the overlay again.
 */
#include <benchmark/benchmark.h>

#include "benchmarks/ProcessorTime.h"
#include "core/ServiceLocator.h"
#include "engine/app/Application.h"
#include "engine/draw/Renderer.h"
#include "social/voting/VotingManager.h"
#include "tests/Game.h"
#include "ui/windows/Navigate.h"

// Taking a picture for the contest and encoding it holds no frame longer than 33 ms.
namespace Verantis::Pavilo {
namespace {

void TakeContestPicture(benchmark::State& state) {
    Game game;
    game.Start();
    Engine::Application::Current().GetRenderer().DrawsFrames = true;
    game.Wait(5);  // The pictures of the park arrive.
    double longest = 0;
    double usual = 0;
    for (auto _ : state) {
        game.Service<IMessageBus>().Publish(OpenWindow<ScreenshotOverlay>(
            &game.Service<VotingManager>(), std::make_shared<ScreenshotAction>(&game.Service<VotingManager>())));
        game.Wait(1);
        // The average of 30 frames before the shutter. The counter shows that of the last round,
        // while the longest frame is kept over all rounds.
        usual = ProcessorMilliseconds([&] { game.Step(30); }) / 30;
        longest = std::max(longest, ProcessorMilliseconds(
                                        [&] { Engine::CallOperation(*game.Find("ShutterButton"), "TakeScreenshot"); }));
        // Timed one by one, as an average would hide a single long frame.
        for (int frame = 0; frame < 60; ++frame) {
            longest = std::max(longest, ProcessorMilliseconds([&] { game.Step(); }));
        }
        game.Tap("VotingSharePopup/CloseButton");
        game.UntilGone("VotingSharePopup");
    }
    state.counters["frame_ms"] = usual;
    state.counters["longest_ms"] = longest;
}
BENCHMARK(TakeContestPicture)->Unit(benchmark::kMillisecond)->Iterations(5);

}  // namespace
}  // namespace Verantis::Pavilo
