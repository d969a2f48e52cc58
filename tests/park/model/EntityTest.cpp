/*
 * Checks entities, their modules and the EntityManager without a running game. The fixture's Make
 * puts an entity together by hand with a renderer and a spatial module, and the tests then add
 * modules to it. The listener structs append a word per event to one shared string, so the
 * expected text pins down both which events came and in which order. Heard() returns that string
 * and empties it, so an expectation covers just what happened since the call before.
 */
#include <gmock/gmock.h>

#include "engine/app/Application.h"
#include "park/model/BorderModule.h"
#include "park/model/EntityManager.h"
#include "park/model/EntityMessages.h"
#include "park/model/ParkObjectDataProvider.h"
#include "park/model/ParkSimulator.h"
#include "park/model/RenderModules.h"
#include "park/model/SpatialStatePublisherModule.h"

namespace Verantis::Pavilo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

// Lies at namespace scope because the modules that write to it are built inside AddModule and hold
// no link to the fixture. SetUp clears it, or text left by one test would leak into the next.
std::string heard;

struct SpatialListener : Engine::Object, ISpatialStateListener {
    void OnSpatialMoved(Cell from, Cell to, const CellSet& old) override {
        // The count is of the cells occupied before the move. It tells a first placement, which
        // gives 0, from a later move of a two-cell object, which gives 2.
        heard += "moved" + from.ToString() + to.ToString() + std::to_string(old.Count()) + " ";
    }
    void OnSpatialFlipped(const CellSet&) override { heard += "flipped "; }
    void OnDeformed(const CellSet&) override { heard += "deformed "; }
};

// Its template name is what makes the manager list an otherwise bare entity under
// GameEntityType::Animals.
struct Kind : Engine::Object, ITemplateNameProviderModule {
    std::string_view TemplateName() const override { return "animals"; }
};

class EntityTest : public testing::Test {
protected:
    void SetUp() override { heard.clear(); }
    GameEntityPointer Make(std::string_view layer = RenderLayer::GameObject) {
        auto entity = std::make_shared<GameEntity>();
        entity->Renderer = std::make_shared<SpriteRenderModule>();
        entity->Renderer->Layer = layer;
        // Agents get the simple spatial module, the other layers the one with a full footprint.
        // The first branch is converted to the interface pointer because the two branches need a
        // common type.
        entity->Spatial = layer == RenderLayer::Agent
                              ? std::shared_ptr<ISpatialModule>(std::make_shared<SimpleSpatialModule>(*entity))
                              : std::make_shared<SpatialModule>(*entity);
        return entity;
    }
    std::string Heard() { return std::exchange(heard, ""); }
    Core::MessageBus bus;
};

TEST_F(EntityTest, TellsItsModulesWhereItMoves) {
    const GameEntityPointer entity = Make();
    entity->AddModule<SpatialListener>();
    ISpatialModule& spatial = *entity->Spatial;
    spatial.Reset(2.75F, 3.5F, CellSet(0, 0, 2, 1));
    // The new footprint is reported before the new position. The position 2.75, 3.5 lies in cell
    // [2:3], and the old cell set was still empty, hence the 0. These two changes also bring the
    // revision to 2.
    EXPECT_EQ(Heard(), "deformed moved[0:0][2:3]0 ");
    EXPECT_EQ(spatial.StateRevision(), 2);
    EXPECT_THAT(spatial.OccupiedCells(), ElementsAre(Cell{2, 3}, Cell{3, 3}));

    // Listeners hear of cells, not of fractions: 2.75 + 0.1 = 2.85 is still in column 2. The Reset
    // that follows names the same place and footprint, so it is silent too.
    spatial.Move(0.1F, 0);
    spatial.Reset(2.85F, 3.5F, CellSet(0, 0, 2, 1));
    EXPECT_EQ(Heard(), "");
    // 2.85 + 0.5 = 3.35 crosses into column 3, which is reported once with the two cells left
    // behind.
    spatial.Move(0.5F, 0);
    EXPECT_EQ(Heard(), "moved[2:3][3:3]2 ");
    EXPECT_NEAR(spatial.X(), 3.35F, 1e-5);
    spatial.Flip();
    EXPECT_EQ(Heard(), "flipped ");
    // Flipping swaps width and height around the anchor, so 2 by 1 at [3:3] becomes 1 by 2.
    EXPECT_THAT(spatial.OccupiedCells(), ElementsAre(Cell{3, 3}, Cell{3, 4}));
    // The cast is needed because the call goes through the concrete module. The anchor changes,
    // yet no listener is told.
    dynamic_cast<SpatialModule&>(spatial).SilentMoveTo(7.5F, 8);
    EXPECT_EQ(Heard(), "");
    EXPECT_EQ(spatial.Anchor(), (Cell{7, 8}));
}

TEST_F(EntityTest, ItsFenceFollowsItsFootprint) {
    const GameEntityPointer enclosure = Make();
    auto& border = enclosure->AddModule<BorderModule>();
    enclosure->Spatial->Reset(10, 50, CellSet(0, 0, 4, 3));
    // Border cells count from the footprint's own corner, not from 10, 50. Without its outer ring,
    // a 4 by 3 footprint keeps x 1 to 2 and y 1.
    EXPECT_THAT(border.InnerCells(), ElementsAre(Cell{1, 1}, Cell{2, 1}));
    enclosure->Spatial->Flip();
    EXPECT_THAT(border.InnerCells(), ElementsAre(Cell{1, 1}, Cell{1, 2}));
    // Spots lie one cell outside the fence, opposite an inner cell. The flipped footprint is 3 by
    // 4, so they are at x -1 and 3 for y 1 and 2, and at y -1 and 4 for x 1. Corners have none.
    EXPECT_THAT(border.SpotCells(),
                UnorderedElementsAre(Cell{-1, 1}, Cell{-1, 2}, Cell{1, -1}, Cell{1, 4}, Cell{3, 1}, Cell{3, 2}));
}

// A module whose own method removes the entity that owns it. OnOwnerDisposed still reads the
// owner's spatial module, so disposal has to tell the modules before it takes the entity apart.
struct Baby : Engine::Object, IGameEntityModule {
    void OnOwnerSet() override { heard += "born "; }
    void OnOwnerDisposed() override { heard += Owner->Spatial->Anchor().ToString() + " "; }
    void GrowUp() {
        Owner->EntityManager().RemoveEntity(Owner->shared_from_this());
        // Runs after the removal: Owner must be null by now, while the module's own memory must
        // still be there. Name is long enough for std::string to keep it on the heap, so a module
        // destroyed too early would not go unnoticed.
        heard += Owner ? "still here" : Name;
    }
    std::string Name = "a name that is too long to lie in the module itself";
};

TEST_F(EntityTest, AModuleMayRemoveItsOwnEntity) {
    Engine::Application application({});
    EntityManager manager(&bus);
    GameEntityPointer entity = Make();
    entity->Spatial->MoveTo(Cell{1, 2});
    auto& baby = entity->AddModule<Baby>();
    const Engine::Ref<Baby> reference = &baby;
    manager.AddEntity(entity);
    // Gives up the test's own share, so that it doesn't keep the entity alive through GrowUp.
    entity = nullptr;
    baby.GrowUp();
    EXPECT_EQ(Heard(), "born [1:2] a name that is too long to lie in the module itself");
    EXPECT_FALSE(reference);
    application.Step(0.1);
}

TEST_F(EntityTest, StaysValidButEmptyWhenDisposed) {
    const GameEntityPointer entity = Make();
    auto& border = entity->AddModule<BorderModule>();
    const Engine::Ref<BorderModule> reference = &border;
    EXPECT_EQ(border.Owner, entity.get());
    entity->Dispose();
    EXPECT_FALSE(reference);
    EXPECT_FALSE(entity->HasModule<BorderModule>());
    // The entity was never added to a manager and is disposed, yet EntityManager() must still give
    // something that can be asked.
    EXPECT_THAT(entity->EntityManager().GetEntities(), IsEmpty());
}

TEST_F(EntityTest, TheManagerFindsEntitiesWhereTheyAreNow) {
    EntityManager manager(&bus);
    const GameEntityPointer house = Make();
    house->Spatial->Reset(10, 50, CellSet(0, 0, 2, 2));
    // Gets the same bus as the manager, whose look-up by cell has to follow when the house moves
    // further down.
    house->AddModule<SpatialStatePublisherModule>(&bus);
    house->AddModule<Kind>();
    const GameEntityPointer visitor = Make(RenderLayer::Agent);
    visitor->Spatial->MoveTo(Cell{10, 50});
    manager.AddEntities({house, visitor});

    EXPECT_THAT(manager.GetNonGroundEntitiesAt({10, 50}, false), ElementsAre(house, visitor));
    // The 2 by 2 house at 10, 50 reaches to 11, 51, where the visitor isn't.
    EXPECT_THAT(manager.GetNonGroundEntitiesAt({11, 51}, true), ElementsAre(house));
    EXPECT_THAT(manager.GetEntitiesOfType(GameEntityType::Animals), ElementsAre(house));
    house->Spatial->MoveTo(Cell{20, 25});
    // The visitor still stands on this cell, so the empty answer also shows that passing true
    // leaves agents out.
    EXPECT_THAT(manager.GetNonGroundEntitiesAt({10, 50}, true), IsEmpty());
    EXPECT_THAT(manager.GetNonGroundEntitiesAt({21, 26}, true), ElementsAre(house));

    // The removal must be announced before the entity is disposed, since subscribers may still
    // look at its modules.
    bus.Subscribe<EntitiesRemovedMessage>(&manager, [](const auto& message) {
        EXPECT_TRUE(message.Entities.front()->template HasModule<Kind>());  // Still whole.
    });
    manager.RemoveEntity(house);
    EXPECT_TRUE(house->Disposed());
    EXPECT_THAT(manager.GetNonGroundEntitiesAt({21, 26}, true), IsEmpty());
    EXPECT_THAT(manager.GetEntities(), ElementsAre(visitor));
    const GameEntityPointer scenery = Make();
    manager.AddStaticEntity(scenery);
    EXPECT_THAT(manager.GetStaticEntities(), ElementsAre(scenery));
    // Static entities are kept in a list of their own and don't turn up among the others.
    EXPECT_THAT(manager.GetEntities(), ElementsAre(visitor));
}

TEST_F(EntityTest, TheManagerKnowsTheCardsOfItsObjects) {
    EntityManager manager(&bus);
    // The card id sits in the template, while the record stays at its defaults. The manager
    // therefore has to get the id through the data provider.
    const auto place = [&](int card) {
        const auto animal = std::make_shared<VOParkObjectTemplate>();
        animal->CardId = card;
        GameEntityPointer entity = Make();
        entity->AddModule<ParkObjectDataProvider>(GameEntityType::Animals, animal, std::make_shared<VOParkObject>(),
                                                  nullptr);
        manager.AddEntity(entity);
        return entity;
    };
    const GameEntityPointer lion = place(7), other = place(7);
    place(8);
    // One id per object, duplicates included: two objects made from card 7 give 7 twice.
    EXPECT_THAT(manager.GetCardIds(), UnorderedElementsAre(7, 7, 8));
    manager.RemoveEntities({lion, other});
    EXPECT_THAT(manager.GetCardIds(), UnorderedElementsAre(8));
}

struct Plant : Engine::Object, ISimulationListener {
    void AdvanceSimulation(const ParkState&) override { heard += "simulated "; }
    void UpdateSimulation() override { heard += "ticked "; }
};

TEST_F(EntityTest, TimeCanPassForOneAlone) {
    const GameEntityPointer bed = Make();
    bed->AddModule<Plant>();
    bed->AddModule<Plant>();
    // Drives the modules of a single entity, with no manager involved. The entity may carry the
    // same module type twice, and both get the tick before either gets the simulation.
    const ModuleUpdater updater(*bed);
    updater.UpdateSimulation();
    updater.AdvanceSimulation(ParkState());
    EXPECT_EQ(Heard(), "ticked ticked simulated simulated ");
}

}  // namespace
}  // namespace Verantis::Pavilo
