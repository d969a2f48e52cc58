#include <benchmark/benchmark.h>
#include <malloc.h>

#include "benchmarks/ProcessorTime.h"
#include "core/ServiceLocator.h"
#include "engine/device/Http.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Renderer.h"
#include "park/definitions/IFactoryManager.h"
#include "park/life/Agent.h"
#include "park/life/VisitorManager.h"
#include "park/model/CameraMessages.h"
#include "park/model/IInstanceManager.h"
#include "park/model/RenderModules.h"
#include "tests/Game.h"

// The largest park as the player has it after a night: with 40 visitors, 20 employees, all signs and the whole
// interface. While the camera moves, everything but rasterising takes at most 6 % of a frame of 33 ms. An object with
// its providers and signs takes at most 3 KB, pictures aside.
namespace Verantis::Pavilo {
namespace {

constexpr double FrameTime = 1 / 30.0;

class LivingPark {
public:
    LivingPark() {
        game.Start();
        game.Server.AdvanceTime(8 * SecondsOfHour);
        for (int count = 0; count < 20; ++count) Employ();
        while (Service<VisitorManager>()->VisitorCount() < 40) Step();
        Application::Current().GetRenderer().DrawsFrames = true;
        Application::Current().GetRenderer().Resize(16, 9);              // So small that rasterising costs nothing.
        for (int frame = 0; frame < 600; ++frame) MoveCamera(), Step();  // Its pictures are loaded.
    }
    void Step() {
        game.Step();
        Application::Current().GetHttp().Wait(0.001);
    }
    void MoveCamera() {
        x = x > 180 ? -40 : x + 0.5F;
        Camera& eye = *Camera::Watching(Layer::Park);
        Service<IMessageBus>()->Publish(FocusTransformMessage(&eye, {x, 0, -20}));
    }

    // What is free once they have gone.
    double BytesPerObject() {
        IEntityManager& park = *Service<IInstanceManager>()->Own().EntityManager;
        IEntityManager::Entities objects = park.GetEntitiesOfRendererLayer(RenderLayer::GameObject);
        const auto count = static_cast<double>(objects.size());
        const size_t before = BytesInUse();
        park.RemoveEntities(std::exchange(objects, {}));
        game.Step(3);
        return static_cast<double>(before - BytesInUse()) / count;
    }

private:
    static size_t BytesInUse() {
        const auto heap = mallinfo2();
        return heap.uordblks + heap.hblkhd;  // Large blocks are counted apart.
    }
    void Employ() {
        Instance& park = Service<IInstanceManager>()->Own();
        const GameEntityPointer worker = Service<IFactoryManager>()->CreateCharacter("worker.gardener");
        worker->AddModule<AgentModule>(std::vector<std::shared_ptr<IAgentBehaviour>>{
            std::make_shared<ParkWorkerBehaviour>(JobType::Gardening, [] { return true; }),
            std::make_shared<MoveToJobBehaviour>(*park.PathNetwork, JobType::Gardening),
            std::make_shared<StrollBehaviour>(*park.PathNetwork)});
        EnterPark(*park.EntityManager, worker, *park.PathNetwork->GetRandomCell());
    }

    Game game{{.Park = "large"}};
    float x = -40;
};

void LivingParkScrolls(benchmark::State& state) {
    LivingPark park;
    double total = 0;
    for (auto _ : state) {
        park.MoveCamera();
        total += ProcessorMilliseconds([&] { Application::Current().Step(FrameTime); });
    }
    state.counters["share_of_frame"] = total / static_cast<double>(state.iterations()) / (FrameTime * 1e3);
    state.counters["bytes_per_object"] = park.BytesPerObject();
}
BENCHMARK(LivingParkScrolls)->Unit(benchmark::kMillisecond)->Iterations(600);

}  // namespace
}  // namespace Verantis::Pavilo
