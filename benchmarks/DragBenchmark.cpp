#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>

#include "benchmarks/ProcessorTime.h"
#include "park/model/IInstanceManager.h"
#include "park/model/ParkSimulator.h"
#include "park/model/SpatialModule.h"
#include "park/objects/Hosting.h"
#include "park/placement/MoveEntityInputMode.h"
#include "tests/Game.h"

// The player drags an enclosure of 144 cells, full of animals, across the largest park: no step takes longer than 5 ms,
// rasterising aside, also when the back end's simulation comes in between. On a busy machine others hold up single
// steps: what counts is how long the longest of 200 steps takes as a rule.
namespace Verantis::Pavilo {
namespace {

constexpr int Side = 12;
constexpr size_t StepsOfARound = 200;

double Median(std::vector<double> numbers) {
    std::ranges::sort(numbers);
    return numbers[numbers.size() / 2];
}

GameEntityPointer MakeCrowdedEnclosure(IEntityManager& park) {
    const GameEntityPointer enclosure = park.GetEntitiesOfType(GameEntityType::Enclosures).front();
    enclosure->Spatial->Reset(enclosure->Spatial->X(), enclosure->Spatial->Y(), CellSet(0, 0, Side, Side));
    int count = 0;
    for (const GameEntityPointer& animal : park.GetEntitiesOfType(GameEntityType::Animals)) {
        if (count == (Side - 2) * (Side - 2)) break;
        const Cell place{1 + count % (Side - 2), 1 + count / (Side - 2)};
        animal->Spatial->MoveTo(enclosure->Spatial->Anchor() + place);
        animal->GetModule<IEnclosureObjectModule>()->SetEnclosureEntity(enclosure.get());
        ++count;
    }
    return enclosure;
}

void DragEnclosure(benchmark::State& state) {
    Game game({.Width = 64, .Height = 36, .Park = "large"});
    game.Start();
    const GameEntityPointer enclosure = MakeCrowdedEnclosure(*game.Service<IInstanceManager>().Own().EntityManager);
    // Everybody goes to his place, and the last pictures and sounds arrive.
    const auto calm = std::chrono::steady_clock::now() + std::chrono::seconds(5);
    game.Until("calm", [calm] { return std::chrono::steady_clock::now() > calm; });
    auto& input = game.Service<InputManager>();
    input.StartInputMode(std::make_shared<MoveEntityInputMode>(enclosure, true));
    game.Step();
    Cell finger = enclosure->Spatial->Anchor();
    input.InjectDown(finger);
    std::vector<double> steps;
    for (auto _ : state) {
        if (steps.size() % StepsOfARound == 0) game.Service<ParkSimulator>().RefreshMainParkSimulation();
        finger.X += steps.size() / 150 % 2 == 0 ? 1 : -1;
        const double start = ProcessorMilliseconds();
        input.InjectCurrentCell(finger);
        game.Step();
        steps.push_back(ProcessorMilliseconds() - start);
    }
    std::vector<double> longest;
    for (auto round = steps.begin(); round != steps.end(); round += StepsOfARound) {
        longest.push_back(*std::max_element(round, round + StepsOfARound));
    }
    state.counters["longest_ms"] = Median(longest);
    state.counters["usual_ms"] = Median(steps);
    input.StopInputMode(InputModeStop::Cancel);
}
BENCHMARK(DragEnclosure)->Unit(benchmark::kMillisecond)->Iterations(20 * StepsOfARound);

}  // namespace
}  // namespace Verantis::Pavilo
