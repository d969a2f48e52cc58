/*
 * Checks that the scene objects of the view follow the entities of the park it shows. A test
 * changes an entity or the park, and At steps the scene before it asks which pictures lie on a ray
 * through a cell, so the change is drawn by the time it is looked at. Entities are told apart by
 * their sprite names. A stall and a lamp stand there from SetUp on and count in the totals.
 */
#include <gmock/gmock.h>

#include "engine/draw/Particles.h"
#include "park/model/EntityMessages.h"
#include "park/model/ObjectModules.h"
#include "park/view/VisualElementComponent.h"
#include "tests/park/view/ParkScene.h"

namespace Verantis::Pavilo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class EntityRenderTest : public testing::Test {
protected:
    // The entities whose pictures cover the middle of a cell, the foremost first.
    std::vector<std::string> At(float x, float y) {
        scene.Step();
        std::vector<std::string> names;
        // The ray starts 50 units behind the cell's middle, seen along the camera's view, and runs
        // towards it. The factor -0.02 is -1/50, which gives the direction a length of 1. Cell y
        // runs along -z, hence -y - 0.5.
        const Engine::Vector3 eye = scene.camera->Host().Rotation().Rotate({0, 0, -50});
        const Engine::Ray ray{Engine::Vector3{x + 0.5F, 0, -y - 0.5F} + eye, eye * -0.02F};
        for (const GameEntityPointer& entity : scene.view->EntitiesAt(ray)) {
            names.push_back(entity->Renderer->SpriteName);
        }
        return names;
    }
    void SetUp() override {
        scene.AddObject("food_stall", 4, 4);
        scene.AddObject("lamp", 20, 4);
        scene.Until([&] { return !At(5, 5).empty() && !At(20, 4).empty(); });  // Their pictures have arrived.
    }
    size_t CountShown() { return scene.application.Scene.Find("objects")->ChildCount(); }
    ParkScene scene;
};

TEST_F(EntityRenderTest, FollowsItsEntities) {
    const GameEntityPointer bench = scene.AddObject("bench", 10, 10);
    // The bench reaches along x from its own cell and, once flipped, along y.
    EXPECT_THAT(At(11, 10), ElementsAre("bench"));
    EXPECT_THAT(At(10, 11.5F), IsEmpty());
    bench->Spatial->Flip();
    EXPECT_THAT(At(10, 11), ElementsAre("bench"));
    bench->Spatial->MoveTo(Cell{15, 10});
    EXPECT_THAT(At(10, 11), IsEmpty());
    EXPECT_THAT(At(15, 11), ElementsAre("bench"));
    scene.park.RemoveEntity(bench);
    EXPECT_THAT(At(15, 11), IsEmpty());
    scene.park.RemoveEntity(scene.AddObject("bench", 10, 10));  // Before it was drawn.
    EXPECT_THAT(At(11, 10), IsEmpty());
}

TEST_F(EntityRenderTest, KitchensSmokeOnceTheyAreBuilt) {
    const GameEntityPointer stall = scene.AddObject("food_stall", 10, 10, true, "under_construction");
    scene.Step();
    const auto smoke = [&] { return scene.view->GetGameObjectByEntity(*stall)->GetBelow<Engine::ParticleSystem>(); };
    EXPECT_EQ(smoke(), nullptr);
    // The state is changed directly in its field, and the message that goes with such a change is
    // published by hand.
    stall->Renderer->State.clear();
    Core::Service<Core::IMessageBus>()->Publish(EntityStateChangedMessage(&scene.park, stall));
    // The particle system may take some steps to appear, hence the check for null before Playing.
    scene.Until([&] { return smoke() && smoke()->Playing(); });
}

TEST_F(EntityRenderTest, ShowsWhatLivesInATankOnlyWhileItIsPlaced) {
    const GameEntityPointer tenant = scene.MakeObject("bench", 10, 10);
    // An entity with this module gets no picture in the park unless it is being placed. In that
    // case its object is also entered in BoundObject, as the second half shows.
    tenant->AddModule<VisualElementBinding>(nullptr);
    scene.park.AddEntity(tenant);
    EXPECT_THAT(At(11, 10), IsEmpty());
    scene.park.RemoveEntity(tenant);

    const GameEntityPointer carried = scene.MakeObject("bench", 10, 10);
    const auto& bound = carried->AddModule<VisualElementBinding>(nullptr);
    carried->SetCurrentState(GameEntityState::Placing);
    scene.park.AddEntity(carried);
    EXPECT_THAT(At(11, 10), ElementsAre("bench"));
    EXPECT_EQ(bound.BoundObject, scene.view->GetGameObjectByEntity(*carried));
}

TEST_F(EntityRenderTest, DrawsNearerThingsLater) {
    const GameEntityPointer front = scene.AddObject("tree_oak", 5, 6);
    // The foremost comes first. The tree at 5,6 stands nearer to the camera than the stall at 4,4;
    // the later one at 3,4 stands behind it.
    EXPECT_THAT(At(4, 5), ElementsAre("tree_oak", "food_stall"));
    EXPECT_THAT(At(5, 5), ElementsAre("food_stall", "tree_oak")) << "seen beside the trunk";
    scene.park.RemoveEntity(front);
    scene.AddObject("tree_oak", 3, 4);
    EXPECT_THAT(At(3, 3), ElementsAre("food_stall", "tree_oak"));
}

TEST_F(EntityRenderTest, ShowsAnotherParkWithoutTheChangesOfTheFirst) {
    SilentEntityManager friendly{Core::Service<Core::IMessageBus>()};
    const GameEntityPointer lamp = scene.MakeObject("lamp", 10, 10);
    friendly.AddEntity(lamp);
    scene.view->Show(&friendly);
    scene.AddObject("bench", 12, 12);
    scene.Step();
    // Just the lamp of the second park: the bench went into the first one while that was not
    // shown.
    EXPECT_EQ(CountShown(), 1);
    EXPECT_NE(scene.view->GetGameObjectByEntity(*lamp), nullptr);
    scene.view->Show(&scene.park);
    scene.Step();
    // The stall, the lamp and the bench that was added in the meantime.
    EXPECT_EQ(CountShown(), 3);
}

TEST_F(EntityRenderTest, FollowsPeopleWithinTheirCells) {
    const GameEntityPointer woman = scene.AddObject("visitor.woman", 12, 12);
    scene.Step();
    const Engine::SceneObject& object = Engine::Need(scene.view->GetGameObjectByEntity(*woman));
    woman->Spatial->Move(0.25F, 0.5F);
    scene.Step();
    // 12 + 0.25 - 0.15 = 12.1 and 12 + 0.5 - 0.15 = 12.35: both axes end 0.15 short of the
    // entity's place, and y turns into -z.
    EXPECT_NEAR(object.LocalPosition().x, 12.1F, 1e-4);
    EXPECT_NEAR(object.LocalPosition().z, -12.35F, 1e-4);
    EXPECT_GT(object.GetBelow<VisualElementComponent>()->Place().right.x, 0);
    woman->Spatial->Flip();
    scene.Step();
    EXPECT_LT(object.GetBelow<VisualElementComponent>()->Place().right.x, 0);
}

}  // namespace
}  // namespace Verantis::Pavilo
