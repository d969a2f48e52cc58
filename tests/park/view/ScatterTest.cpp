/*
 * Checks the plants around the park at three levels: which cells a ring offers, what is drawn for
 * a near and a far ring, and whether the component in a scene plants the same area alike. The
 * first two need no scene.
 */
#include <gmock/gmock.h>

#include "park/view/VisualElementComponent.h"
#include "park/view/ground/ScatterRenderComponent.h"
#include "tests/park/view/ParkScene.h"

namespace Verantis::Pavilo {
namespace {

// Lists the places of the plants in use, in the order of the scene. Disabled ones are left out
// because the component keeps its objects between areas.
std::string Plants(const ScatterRenderComponent& scatter) {
    std::string plants;
    for (const VisualElementComponent* plant : scatter.Host().GetAllBelow<VisualElementComponent>()) {
        const Engine::Vector3 place = plant->WorldPosition();
        if (plant->Enabled()) plants += std::to_string(place.x) + " " + std::to_string(place.z) + "\n";
    }
    return plants;
}

TEST(ScatterTest, LeavesTheStreetFree) {
    const Rectangle2D park{50, 50, 50, 50};
    for (const int ring : {0, 19}) {
        for (const Cell cell : ScatterRing(park, ring)) {
            EXPECT_FALSE(park.Contains(cell)) << cell.ToString();
            // The park covers 50 to 99 both ways. The rows 95 to 99 stay free beyond its sides as
            // well.
            EXPECT_FALSE(cell.Y >= 95 && cell.Y < 100) << cell.ToString();
        }
    }
    EXPECT_EQ(ScatterRing(park, 0).front(), (Cell{49, 49}));
}

TEST(ScatterTest, GrowsLowNearTheParkAndTreesFarAway) {
    ScatterRandomizer randomizer;
    std::map<std::string, int> near;
    std::map<std::string, int> far;
    // With 1000 draws, 700 give or take 60 allows for 64 to 76 percent.
    for (int cell = 0; cell < 1000; ++cell) {
        ++near[randomizer.Next(0)];
        ++far[randomizer.Next(ScatterRandomizer::Rings - 1)];
    }
    EXPECT_NEAR(near[""], 700, 60);
    EXPECT_NEAR(far[""], 100, 40);
    // Uses count because the index operator would insert the names it asks for.
    EXPECT_EQ(near.count("tree_1") + near.count("branch_1") + far.count("branch_1") + far.count("mushroom_1"), 0);
    EXPECT_GT(far["tree_1"], 80);
}

TEST(ScatterTest, PlantsTheSameParkTheSameWay) {
    ParkScene scene(64, 36);
    auto& scatter = Engine::Need(scene.application.Scene.FindComponent<ScatterRenderComponent>());
    const auto plant = [&](Rectangle2D park) {
        scene.view->SetArea(park);
        // Planting takes several frames, and the 40 let it finish before the places are read.
        scene.Step(40);
        return Plants(scatter);
    };
    const std::string first = plant({50, 50, 50, 50});
    const size_t objects = scatter.Host().ChildCount();
    EXPECT_NE(plant({50, 50, 20, 20}), first);
    // No frame follows this area, so its planting is overtaken by the next one and must leave no
    // trace, neither in the places nor in the number of objects.
    scene.view->SetArea({50, 50, 60, 60});  // Interrupted.
    EXPECT_EQ(plant({50, 50, 50, 50}), first);
    EXPECT_EQ(scatter.Host().ChildCount(), objects);
}

}  // namespace
}  // namespace Verantis::Pavilo
