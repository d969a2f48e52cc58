/*
 * Plants the land around the park ring by ring, from its edge outwards. For each cell
 * ScatterRandomizer draws a name, FindsItsSpot may reject it, and its pieces are shown by
 * components that Take hands out and that later runs use again. Plant ends a run in progress and
 * starts PlantAll, which spreads the work over frames. The dice have fixed seeds, so the result
 * depends on the order of cells and draws: one draw more or less changes all that follows.
 */
#include "park/view/ground/ScatterRenderComponent.h"

#include <algorithm>
#include <cmath>
#include <span>

#include "core/MathUtil.h"
#include "core/ServiceLocator.h"
#include "engine/scene/SceneObject.h"
#include "park/view/VisualElementComponent.h"

namespace Verantis::Pavilo {

namespace {

constexpr const char* LowPlants[] = {"mushroom_1", "mushroom_2", "mushroom_3", "mushroom_4", "mushroom_5", "mushroom_6",
                                     "stone_1",    "stone_2",    "stone_3",    "stone_4",    "stone_5",    "stone_6",
                                     "stone_7",    "stone_8",    "stone_9",    "flower_1",   "flower_2",   "flower_3",
                                     "flower_4",   "flower_5",   "gras_1",     "gras_2",     "gras_3",     "gras_4"};
constexpr const char* Branches[] = {"branch_1", "branch_2", "branch_3", "branch_4", "branch_5", "branch_6"};
constexpr const char* Trees[] = {"tree_1", "tree_2", "tree_3", "tree_4", "tree_5", "bush_1", "bush_2"};
constexpr std::array Crowns{"crown_1", "crown_2", "crown_3", "crown_4"};

// Values at evenly spaced places from the park (0) to the outside (1).
struct Gradient {
    std::span<const float> values;
    // Needs a place from 0 to 1 and at least two values.
    float At(float place) const {
        const float position = place * static_cast<float>(values.size() - 1);
        // At place 1 the position is the last index; the limit keeps a value after it. With six
        // values, position 5 gives before = 4 and a fraction of 1, which is the sixth value.
        const auto before = std::min(static_cast<size_t>(position), values.size() - 2);
        return Lerp(values[before], values[before + 1], position - static_cast<float>(before));
    }
};
constexpr float Density[] = {0.3F, 0.6F, 0.9F};  // How many cells have something on them.
constexpr float LowWeight[] = {1, 1, 0.6F, 0.2F, 0, 0};
constexpr float BranchWeight[] = {0, 0.2F, 0.3F, 0.2F, 0.1F, 0};
constexpr float TreeWeight[] = {0, 0.1F, 0.2F, 0.3F, 0.6F, 1};

// Further out: only crowns, over the forest that is painted on the ground.
constexpr float CrownDensity[] = {1, 0.9F, 0.7F, 0.5F, 0.3F, 0.2F, 0.1F, 0.1F};

struct Kind {
    std::span<const char* const> names;
    Gradient weight;
};
constexpr Kind Kinds[] = {{LowPlants, {LowWeight}}, {Branches, {BranchWeight}}, {Trees, {TreeWeight}}};

// Stones, wood and flowers keep to some spots, so that the land is calmer than the zoo.
bool FindsItsSpot(const std::string& name, Cell cell) {
    constexpr int Distance = 7;
    constexpr double Radius = 2.8;
    // Bushes are not among these and keep to the spots, too.
    if (name.starts_with("gras") || name.starts_with("tree") || name.starts_with("crown")) return true;
    // The land is divided into squares of 7 x 7 cells, each with one spot. The positive modulo
    // keeps them even at negative cells.
    const Cell corner{cell.X - MathUtil::PositiveModulo(cell.X, Distance),
                      cell.Y - MathUtil::PositiveModulo(cell.Y, Distance)};
    // Taken from the corner, so that all cells of a square agree on the spot. Its middle lies 2 to
    // 4 cells from the corner on each axis; a cell 2 and 1 away from it is in (5 < 7.84), one 2
    // and 2 away is not (8).
    const size_t dice = std::hash<Cell>()(corner);
    return cell.DistanceSquared(corner + Cell{2 + static_cast<int>(dice % 3), 2 + static_cast<int>(dice / 3 % 3)}) <
           Radius * Radius;
}

}  // namespace

std::string ScatterRandomizer::Next(int ring) {
    // Ring 0 gives 0 and ring 19 gives 1; further rings would leave the gradients.
    const float place = static_cast<float>(ring) / (Rings - 1);
    float allWeights = 0;
    for (const Kind& kind : Kinds) allWeights += kind.weight.At(place);
    // The division pushes draws above the density beyond all weights, and nothing grows. In ring
    // 0, with density 0.3 and weights 1, 0 and 0, a draw of 0.15 becomes 0.5 and picks a low
    // plant, while 0.6 becomes 2 and stays empty.
    float choice = dice.Between(0.0F, 1.0F) / Gradient{Density}.At(place) * allWeights;
    for (const Kind& kind : Kinds) {
        choice -= kind.weight.At(place);
        if (choice < 0)
            return kind.names[static_cast<size_t>(dice.Between(0, static_cast<int>(kind.names.size()) - 1))];
    }
    return {};
}

std::string ScatterRandomizer::Next(int ring, Cell cell) {
    // In some places the forest comes nearer, so that it begins in no straight line.
    const float bay = 2.5F * (1 + std::sin(static_cast<float>(cell.X) / 4) * std::cos(static_cast<float>(cell.Y) / 5));
    if (static_cast<float>(ring) + bay < Rings) return Next(ring);
    // The first condition also guards the index, which would be negative within the near rings.
    // CrownDensity needs a value for each of the CrownRings.
    const bool grows = ring < Rings || dice.Fraction() < CrownDensity[ring - Rings];
    return grows ? dice.Pick(Crowns) : "";
}

// Through the last rows of the sides comes the street, and behind it stands the screen.
std::vector<Cell> ScatterRing(const Rectangle2D& park, int ring) {
    constexpr int EntranceRows = 5;
    constexpr int ScreenRows = 4;
    std::vector<Cell> cells;
    for (int y = park.Y - ring - 1; y <= park.Y2() + ScreenRows + ring; ++y) {
        // For a park that ends at 40, the rows 35 to 43 stay free on both sides, in every ring.
        if (y >= park.Y2() - EntranceRows && y < park.Y2() + ScreenRows) continue;
        cells.push_back({park.X - ring - 1, y});
        cells.push_back({park.X2() + ring, y});
    }
    // Without the corners, which the loop above has added already; so no cell comes twice.
    for (int x = park.X - ring; x < park.X2() + ring; ++x) {
        cells.push_back({x, park.Y - ring - 1});
        cells.push_back({x, park.Y2() + ScreenRows + ring});
    }
    return cells;
}

void ScatterRenderComponent::Plant(const Rectangle2D& newPark) {
    if (park == newPark) return;
    park = newPark;
    // Otherwise the earlier run would go on and place the same components for the old park.
    StopTasks();
    Start(PlantAll());
}

Task ScatterRenderComponent::PlantAll() {
    constexpr size_t AtOnce = 100;
    const auto& components = *Service<GameComponentRepository>();
    ScatterRandomizer randomizer;
    // Separate from the randomizer, so that mirroring and shifting do not influence which plants
    // are chosen.
    Random dice(19);
    size_t count = 0;
    for (int ring = 0; ring < ScatterRandomizer::Rings + ScatterRandomizer::CrownRings; ++ring) {
        for (const Cell cell : ScatterRing(park, ring)) {
            const std::string name = randomizer.Next(ring, cell);
            if (name.empty() || !components.Contains(name) || !FindsItsSpot(name, cell)) continue;
            const bool mirrored = dice.Fraction() < 0.5F;
            const Vector3 shift{dice.Between(-0.4F, 0.4F), 0, dice.Between(-0.4F, 0.4F)};  // Not in rows.
            // A plant can have several pieces; each takes a component, and all get the same shift
            // so that they stay together.
            for (const VisualPiece& piece : PiecesOf(components.GetEntry(name), name, cell, mirrored)) {
                VisualElementComponent& plant = Take(count++);
                plant.Show(piece);
                plant.SetShift(shift);
                if (count % AtOnce == 0) co_await EndOfFrame();
            }
        }
    }
    // What a larger earlier run has left over is hidden, not destroyed, and can be taken again.
    for (; count < plants.size(); ++count) plants[count]->SetEnabled(false);
}

VisualElementComponent& ScatterRenderComponent::Take(size_t index) {
    constexpr size_t PlantsOfAnObject = 50;
    // The index may be at most the number of plants; PlantAll counts up one by one, so a new one
    // always goes to the end.
    if (index == plants.size()) {
        // A new object for every 50 plants. Index 0 always makes one, so back() is never asked of
        // an empty list.
        SceneObject& place = index % PlantsOfAnObject == 0 ? Host().AddChild("plants") : plants.back()->Host();
        plants.emplace_back(&place.Add<VisualElementComponent>());
    }
    plants[index]->SetEnabled(true);
    return *plants[index];
}

}  // namespace Verantis::Pavilo
