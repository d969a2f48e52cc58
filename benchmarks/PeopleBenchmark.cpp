/*
 * Measures what one step of a park costs while sixty agents are in it. BusyPark builds the scene
 * on one square of path and steps it 300 times in its constructor, so that loading is over before
 * PeopleWalk starts its clock. The agents share one PathNetwork, and the member count spreads them
 * over the path.
 */
#include <benchmark/benchmark.h>

#include <chrono>
#include <thread>

#include "park/definitions/GameEntityFactory.h"
#include "park/life/Visitor.h"
#include "tests/park/view/ParkScene.h"

// Forty visitors and twenty employees on the paths take at most 1 % of a frame of 33 ms, drawing aside.
namespace Verantis::Pavilo {
namespace {

class BusyPark : public ParkScene {
public:
    BusyPark() : ParkScene(16, 9) {
        const GameEntityPointer path = GameEntityFactory::Create("path", RenderLayer::Ground);
        path->Spatial->Reset(0, 0, CellSet(0, 0, 20, 20));
        path->AddModule<PathModule>();
        park.AddEntity(path);
        // This count hides the member of the same name, which Add advances on its own.
        for (int count = 0; count < 40; ++count) {
            // Forty over six kinds: the first four kinds come seven times, the last two six times.
            Add(Visitors[count % std::size(Visitors)], std::make_shared<ParkVisitorBehaviour>());
        }
        for (int count = 0; count < 20; ++count) {
            Add("worker.gardener", std::make_shared<ParkWorkerBehaviour>(JobType::Gardening, [] { return true; }));
        }
        for (int frame = 0; frame < 300; ++frame) {  // Their pictures are decoded in the background.
            Step();
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
        }
    }

private:
    void Add(const char* name, const std::shared_ptr<IAgentBehaviour>& behaviour) {
        // Centres of the cells on the diagonal: 0.5, 1.5 and so on to 19.5, then from 0.5 again.
        // Sixty agents put three on each, all within the 20 x 20 path.
        const auto place = static_cast<float>(count++ % 20) + 0.5F;
        AddObject(name, place, place)
            ->AddModule<AgentModule>(std::vector<std::shared_ptr<IAgentBehaviour>>{
                behaviour, std::make_shared<MoveToJobBehaviour>(paths, JobType::Gardening),
                std::make_shared<StrollBehaviour>(paths)});
    }

    static constexpr const char* Visitors[] = {"visitor.boy",   "visitor.girl",    "visitor.man",
                                               "visitor.woman", "visitor.grandpa", "visitor.grandma"};
    PathNetwork paths{Core::Service<Core::IMessageBus>(), park};
    int count = 0;
};

void PeopleWalk(benchmark::State& state) {
    BusyPark park;
    const auto start = std::chrono::steady_clock::now();
    for (auto _ : state) park.Step();
    const std::chrono::duration<double> total = std::chrono::steady_clock::now() - start;
    // Seconds per step times 30 frames a second. 0.3 s for 1,000 steps gives 0.009, which is 0.9 %
    // of a frame.
    state.counters["share_of_frame"] = total.count() * 30 / static_cast<double>(state.iterations());
}
BENCHMARK(PeopleWalk)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace Verantis::Pavilo
