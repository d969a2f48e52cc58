/*
 * Finds the cost of a full tank as a difference: the same game is stepped with the tank switched
 * on and off, and the processor time of one is taken from the other. LookIntoFullTank first opens
 * an aquarium and waits until its contents are there, because TankMoves needs the view to exist.
 */
#include <benchmark/benchmark.h>

#include "benchmarks/ProcessorTime.h"
#include "engine/app/Application.h"
#include "engine/draw/Renderer.h"
#include "park/model/IInstanceManager.h"
#include "park/objects/EnclosureBuildingDataProvider.h"
#include "tests/Game.h"
#include "vivarium/IVivariumView.h"
#include "vivarium/VivariumAnimationEvent.h"

// What a full tank adds to a frame while all its animals and plants move: everything but rasterising takes at most 3 %
// of a frame of 33 ms.
namespace Verantis::Pavilo {
namespace {

void LookIntoFullTank(Game& game) {
    game.Start();
    for (const auto& house :
         game.Service<IInstanceManager>().Own().EntityManager->GetEntitiesOfType(GameEntityType::EnclosureBuildings)) {
        auto& building = *house->GetModule<EnclosureBuildingDataProvider>();
        if (building.TankCategory() == AnimalsEnclosuresCategory::Aquarium) building.OpenEnclosureBuilding();
    }
    game.Until("a full tank", [] {
        // Until the view has opened there is no instance, so the condition has to stand a null
        // pointer.
        const auto* view = IVivariumView::Instance.Get();
        return view && view->TankView().GetAllBelow<VivariumAnimationEvent>().size() == 8;
    });
    game.Wait(5);
}

void TankMoves(benchmark::State& state) {
    constexpr double FrameTime = 1 / 30.0;
    Game game({.Park = "vivariums"});
    LookIntoFullTank(game);
    Application& app = Application::Current();
    app.GetRenderer().DrawsFrames = true;
    app.GetRenderer().Resize(16, 9);  // So small that rasterising costs nothing.
    SceneObject& tank = *IVivariumView::Instance->TankView().Parent();
    // Switches the tank and takes one step outside the measurement, so that the cost of switching
    // is not counted. Returns the milliseconds of the 30 steps after it.
    const auto frames = [&](bool withTank) {
        tank.SetActive(withTank);
        app.Step(FrameTime);
        return ProcessorMilliseconds([&] {
            for (int frame = 0; frame < 30; ++frame) app.Step(FrameTime);
        });
    };
    double with = 0;
    double without = 0;
    for (auto _ : state) {
        // With and without alternate, so that slow changes of the machine or the park fall on both
        // sums alike.
        with += frames(true);
        without += frames(false);
    }
    // Both sums hold 30 frames for each iteration. A difference of 1,200 ms after 40 iterations is
    // 1 ms a frame, a share of 0.03.
    const double perFrame = (with - without) / 30 / static_cast<double>(state.iterations());
    state.counters["ms"] = perFrame;
    state.counters["share"] = perFrame / (1000 * FrameTime);
}
BENCHMARK(TankMoves)->Iterations(40)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Verantis::Pavilo
