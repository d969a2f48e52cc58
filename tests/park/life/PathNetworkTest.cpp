/*
 * Checks that the path network follows the entities of a park: which cells are nodes, which steps
 * between them are allowed and when a change is announced. Entity manager and network share one
 * bus, so a test adds, moves or removes entities and then simply asks the network.
 */
#include "park/life/PathNetwork.h"

#include <gmock/gmock.h>

#include "park/definitions/GameEntityFactory.h"
#include "park/definitions/ObjectDefinition.h"
#include "park/model/EntityManager.h"
#include "park/model/RenderModules.h"
#include "park/model/SpatialStatePublisherModule.h"
#include "park/placement/PlacementMessages.h"

namespace Verantis::Pavilo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class PathNetworkTest : public testing::Test {
protected:
    GameEntityPointer AddTile(int x, int y) {
        GameEntityPointer tile = GameEntityFactory::Create("path", RenderLayer::Ground);
        tile->Spatial->Reset(static_cast<float>(x), static_cast<float>(y), CellSet(0, 0, 2, 2));
        tile->AddModule<PathModule>();
        park.AddEntity(tile);
        return tile;
    }
    // Declared in the order of need: the park takes the bus, and the network takes both.
    // Destruction runs the other way, so neither loses what it was built on.
    Core::MessageBus bus;
    EntityManager park{&bus};
    PathNetwork network{&bus, park};
};

TEST_F(PathNetworkTest, LeadsAlongLanesThatHaveOneDirection) {
    EXPECT_THAT(network.FindPath({5, 5}, {5, 5}), ElementsAre(Cell{5, 5}));
    const GameEntityPointer left = AddTile(-2, 0);
    AddTile(0, 0);
    // The lower row leads towards smaller X and the upper row towards larger X, so {1, 0} is
    // missing here although it is next door.
    EXPECT_THAT(network.GetNextCells({0, 0}), testing::UnorderedElementsAre(Cell{0, 1}, Cell{-1, 0}));
    EXPECT_TRUE(network.IsConnected({-1, 1}, {0, 1}));
    EXPECT_FALSE(network.IsConnected({0, 1}, {-1, 1}));
    // Going against the lane is not allowed, so the way to the neighbour loops through the upper
    // row. From {-2, 0} it likewise climbs first, passes X -2 to 1 in row 1 and comes down, six
    // cells in all.
    EXPECT_THAT(network.FindPath({0, 0}, {1, 0}), ElementsAre(Cell{0, 0}, Cell{0, 1}, Cell{1, 1}, Cell{1, 0}));
    EXPECT_EQ(network.FindPath({-2, 0}, {1, 0}).size(), 6);

    AddTile(4, 0);  // Nothing joins it.
    EXPECT_THAT(network.FindPath({0, 0}, {4, 0}), IsEmpty());
    EXPECT_EQ(network.GetNearestCell({3, 5}), (Cell{4, 1}));
    park.RemoveEntity(left);
    EXPECT_THAT(network.FindPath({0, 0}, {-1, 0}), IsEmpty());
    EXPECT_FALSE(network.IsNode({-1, 0}));
}

TEST_F(PathNetworkTest, CharactersPreferWhatTheyHaveNotSeen) {
    AddTile(0, 0);
    const GameEntity visitor;
    const std::vector<Cell> cells{{0, 0}, {1, 0}, {0, 1}};
    // Leaves two visits on {0, 0}, one on {1, 0} and none on {0, 1}.
    for (const Cell cell : {cells[0], cells[1], cells[0]}) network.VisitCell(cell, visitor);
    EXPECT_EQ(network.GetLeastVisitedCell(cells, visitor), cells[2]);
    network.VisitCell(cells[2], visitor);
    // {1, 0} and {0, 1} now have one visit each. The choice falls on the one that comes first in
    // the list and was visited longer ago.
    EXPECT_EQ(network.GetLeastVisitedCell(cells, visitor), cells[1]);
}

TEST_F(PathNetworkTest, BuildingsBringPathsAlong) {
    std::string changes;
    bus.Subscribe<PathNetworkChangedMessage>(
        &network, [&](const auto& message) { changes += std::to_string(message.Cells.Count()) + " "; });
    auto definition = std::make_shared<GameObjectDefinition>();
    // A path cell stands for a block of two by two cells, so this one covers X 2 to 3 and Y 0 to 1
    // of the museum. Placed at {10, 20}, that makes X 12 to 13 and Y 20 to 21.
    definition->IncludePaths = IncludePathDefinition{{}, CellSet(2, 0, 1, 1)};
    const GameEntityPointer museum = GameEntityFactory::Create("museum", RenderLayer::GameObject);
    museum->Spatial->Reset(10, 20, CellSet(0, 0, 5, 5));
    museum->AddModule(definition);
    museum->AddModule<SpatialStatePublisherModule>(&bus);
    park.AddEntity(museum);
    EXPECT_TRUE(network.IsNode({13, 21}));
    EXPECT_FALSE(network.IsNode({10, 20}));

    museum->SetCurrentState(GameEntityState::Placing);
    // Flipping swaps X and Y, so the block moves to X 0 to 1 and Y 2 to 3, which at {30, 20}
    // includes {31, 23}.
    museum->Spatial->Flip();
    museum->Spatial->MoveTo(Cell{30, 20});
    EXPECT_EQ(network.GetRandomCell(), std::nullopt) << "the player carries it about";
    museum->SetCurrentState(GameEntityState::Default);
    bus.Publish(PlacementFinishedMessage(&park, Cell{30, 20}));
    EXPECT_TRUE(network.IsNode({31, 23}));
    // Four cells each time: when the museum arrives, when its path is lifted and when it is set
    // down. Being carried about adds no further message.
    EXPECT_EQ(changes, "4 4 4 ");
}

}  // namespace
}  // namespace Verantis::Pavilo
