/*
 * Compares the processor time of two ways into a park, loading the own one and visiting a
 * friend's, and reports their ratio. One game serves all iterations, so each measurement has to
 * leave it at rest at home: a visit is followed by the way back, and resting steps let late work
 * finish outside the measured spans. The loading screen marks the end of a measurement.
 */
#include <benchmark/benchmark.h>

#include "backend/IUserManager.h"
#include "benchmarks/ProcessorTime.h"
#include "core/ServiceLocator.h"
#include "engine/device/Http.h"
#include "park/model/IInstanceManager.h"
#include "social/friends/IFriendsManager.h"
#include "tests/Game.h"
#include "ui/hud/LoadingScreenMessages.h"

// From the tap on "visit" until a friend's park is seen, with its pictures in memory: at most 1.2 times the processor
// time of loading the own park. Both are the same one here.
namespace Verantis::Pavilo {
namespace {

class Traveller : public Object {
public:
    Traveller() {
        game.Start();
        Rest();
    }

    double LoadOwnPark() {
        Instance& own = Service<IInstanceManager>()->Own();
        // Emptied and left to settle before the clock starts, so that the removal isn't part of
        // the loading time.
        own.EntityManager->RemoveEntities(own.EntityManager->GetEntities());
        Rest();
        const double start = ProcessorMilliseconds();
        // UntilSeen returns at once if the loading screen isn't active, so it has to be shown
        // before the wait.
        Service<IMessageBus>()->Publish(ShowLoadingScreenMessage(this));
        own.Park->Load([] {}, [](const WebError&) { std::abort(); });
        UntilSeen();
        return ProcessorMilliseconds() - start;
    }
    double Visit() {
        const int id = Service<IUserManager>()->User()->Id;
        const double start = ProcessorMilliseconds();
        Service<IFriendsManager>()->VisitFriend(
            std::make_shared<IFriend>(IFriend{.JobsOpen = JobsForStar, .UserId = id, .Name = "Lena"}), false);
        UntilSeen();
        return ProcessorMilliseconds() - start;
    }
    void ComeHome() {
        Service<IFriendsManager>()->GetVisitingFriend()->GoBack();
        Rest();
    }

private:
    void Step() {
        game.Step();
        Application::Current().GetHttp().Wait(0.003);
    }
    void UntilSeen() {
        const SceneObject& loading = Need(game.Find("LoadingScreen"));
        while (loading.ActiveInHierarchy()) Step();
    }
    void Rest() {
        for (int frame = 0; frame < 300; ++frame) Step();
    }

    Game game{{.Park = "large"}};
};

void VisitFriend(benchmark::State& state) {
    Traveller traveller;
    // One round trip outside the loop keeps the costs of a first visit out of the sums.
    traveller.Visit();
    traveller.ComeHome();
    double own = 0;
    double visits = 0;
    for (auto _ : state) {
        own += traveller.LoadOwnPark();
        visits += traveller.Visit();
        traveller.ComeHome();
    }
    // A ratio of sums, not a mean of ratios: 500 ms at home and 550 ms of visits give 1.1.
    state.counters["of_own_park"] = visits / own;
    state.counters["own_ms"] = own / static_cast<double>(state.iterations());
}
BENCHMARK(VisitFriend)->Unit(benchmark::kMillisecond)->Iterations(5);

}  // namespace
}  // namespace Verantis::Pavilo
