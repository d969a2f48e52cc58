#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <set>
#include <string>
#include <thread>

#include "benchmarks/ProcessorTime.h"
#include "core/IGameRestarter.h"
#include "devserver/calls/Level.h"
#include "devserver/events/MiniEvents.h"
#include "engine/widgets/Button.h"
#include "park/life/VisitorManager.h"
#include "tests/BackEnd.h"
#include "tests/Game.h"
#include "ui/popups/PopupManager.h"

// All live features of the back end at once make a frame of a park in which nothing is done at most 10 % dearer than
// none.
namespace Verantis::Pavilo {
namespace {

// On this day most of them run.
constexpr const char* BusyDay = "2027-12-26T12:00:00";

class StandingPark {
public:
    StandingPark() {
        game.Start();
        SetDate(game.Server, BusyDay);
        SetExperience(game.Server, DevServer::ExperienceOf(20));
        game.Server.Visit([](DevServer::World& world) {
            world.HasCalendar = true;
            DevServer::StartMiniEvent(world, "booster_multiply_amount");
        });
    }

    // On average over a minute.
    double FrameWith(bool features) {
        game.Server.ClearFaults();
        if (!features) SilenceFeatures();
        game.Service<IGameRestarter>().RestartGame();
        game.Start();
        for (int second = 0; second < 20 || game.Service<VisitorManager>().VisitorCount() < 40; ++second) {
            game.Wait(1);
            std::this_thread::sleep_for(std::chrono::milliseconds(100));  // Answers and pictures take real time.
            while (PopupManager::Instance()->HasOpenPopup()) {
                PopupManager::Instance()->CloseCurrentPopup();
                game.Wait(1);
            }
        }
        constexpr int Frames = 1800;
        return ProcessorMilliseconds([&] { game.Step(Frames); }) / Frames;
    }

    // In the column of live features.
    size_t Buttons() { return Engine::Need(game.Find("ScrollButtons")).GetAllBelow<Engine::Button>().size(); }

private:
    // An empty list stands for none in every answer, also in those that come with the start.
    void SilenceFeatures() {
        static const std::set<std::string> sources{"seasonalEvents", "primeOffer", "bargain", "CoinChest", "events"};
        std::set<std::string> calls{"user.getLevelChallenge", "bargain.getCurrentBargain"};
        for (const std::string& call : game.Server.Received()) {
            if (sources.contains(call.substr(0, call.find('.')))) calls.insert(call);
        }
        for (const std::string& call : calls) {
            game.Server.AddFault({.Kind = DevServer::FaultKind::Change, .Call = call, .Times = -1, .Message = "[]"});
        }
        game.Server.AddFault({.Kind = DevServer::FaultKind::Change,
                              .Call = "user.getStartData",
                              .Times = -1,
                              .Message = R"({"SeasonalEvents_getSeasonalEvents":[],"Bargain_getCurrentBargain":[]})"});
    }

    Game game{{.Width = 64, .Height = 36}};  // So small that rasterising costs nothing.
};

void LiveFeatures(benchmark::State& state) {
    StandingPark park;
    double with = 1e9;
    double without = 1e9;
    for (auto _ : state) {
        with = std::min(with, park.FrameWith(true));
        const size_t buttons = park.Buttons();
        without = std::min(without, park.FrameWith(false));
        if (buttons < park.Buttons() + 5) return state.SkipWithError("Too few features are on, or too few are off.");
    }
    state.counters["frame_ms"] = with;
    state.counters["against_none"] = with / without;
}
BENCHMARK(LiveFeatures)->Unit(benchmark::kMillisecond)->Iterations(4);

}  // namespace
}  // namespace Verantis::Pavilo
