/*
 * Runs the whole game against a development server and checks how parks are loaded, reloaded,
 * enlarged and left. Most tests start the game, then change the server's records or add a fault
 * for a named call, and look at what a restart or a visit makes of it. Own() and Friend() are
 * separate instances: a visit fills the second beside the first, and Switching() tells that the
 * change is still under way. Counts of entities taken beforehand show that nothing is lost or
 * doubled.
 */
#include <gmock/gmock.h>

#include <algorithm>

#include "core/IGameRestarter.h"
#include "devserver/World.h"
#include "park/model/IInstanceManager.h"
#include "park/model/ParkMessages.h"
#include "park/model/ParkSimulator.h"
#include "park/model/RenderModules.h"
#include "tests/Game.h"
#include "ui/tools/TestConsole.h"

namespace Verantis::Pavilo {
namespace {

using DevServer::FaultKind;

TEST(ParkLoading, TheOwnParkStandsWithEverythingThatTheBackEndKnows) {
    Game game;
    game.Start();
    Instance& park = game.Service<IInstanceManager>().Own();
    EXPECT_GT(park.EntityManager->GetEntitiesOfType(GameEntityType::Animals).size(), 10U);
    EXPECT_GT(park.EntityManager->GetEntitiesOfType(GameEntityType::Enclosures).size(), 3U);
    EXPECT_EQ(park.Park->ParkData().Area(), (Rectangle2D{50, 50, 50, 50}));
    EXPECT_TRUE(park.Paths->IsBlocked({60, 96}));   // The street.
    EXPECT_FALSE(park.Paths->IsBlocked({20, 96}));  // Outside.
    // The first simulation may come after the start has finished, so this is waited for and not
    // expected at once.
    game.Until("a simulation",
               [&] { return game.Service<ParkSimulator>().GetCurrentParkState().TargetVisitorCount() > 0; });
}

// What the back end keeps of the only player's park.
void ChangePark(Game& game, const std::function<void(DevServer::JsonObject&)>& change) {
    // Touches the server's record only. The running client sees the change when it loads the park
    // again.
    game.Server.Visit([&](DevServer::World& world) {
        change(DevServer::Object(world.GetPlayer(world.Players().front()).Change(), "park"));
    });
}
void SetWidth(Game& game, int width) {
    ChangePark(game, [&](auto& park) { DevServer::Object(park, "park")["cell_width"] = width; });
}

TEST(ParkLoading, TriesAgainWhenACallFails) {
    Game game;
    game.Server.AddFault({.Kind = FaultKind::Refuse, .Call = "park.getGamePrototypes"});
    game.Server.AddFault({.Kind = FaultKind::Garbage, .Call = "park.getGamePrototypes"});
    game.Start();
    // Each of the two faults spoils one call, so the third is the first to succeed.
    EXPECT_EQ(std::ranges::count(game.Server.Received(), "park.getGamePrototypes"), 3);
}

TEST(ParkLoading, ANonsensicalParkIsAskedForAgainAndThenEndsInAnError) {
    Game game;
    game.Start();
    SetWidth(game, 0);
    game.Service<Core::IGameRestarter>().RestartGame();
    game.UntilShown("ErrorNotification");
    EXPECT_EQ(std::ranges::count(game.Server.Received(), "park.getCompleteParkOfUser"), 2);
    // The record has to be right again before the tap, because the load that follows reads it
    // anew.
    SetWidth(game, 50);
    game.Tap("ErrorNotification/Text");
    game.Start();
    EXPECT_EQ(game.Service<IInstanceManager>().Own().Park->ParkData().Area().Width, 50);
}

TEST(ParkLoading, TheGameGoesOnWithoutASimulation) {
    Game game;
    game.Start();
    game.Server.AddFault({.Kind = FaultKind::Refuse, .Call = "park.getParkSimulation"});
    const auto asked = [&] { return std::ranges::count(game.Server.Received(), "park.getParkSimulation"); };
    // The count is taken when the condition is made. Two further requests are needed, the refused
    // one and another after it, to show that the game keeps asking.
    game.Until("another simulation", [&, before = asked()] { return asked() > before + 1; });
    EXPECT_FALSE(game.Shows("ErrorNotification"));
}

TEST(ParkLoading, BrokenRecordsCostOnlyThemselves) {
    Game game;
    game.Start();
    const auto count = [&](GameEntityType type) {
        return game.Service<IInstanceManager>().Own().EntityManager->GetEntitiesOfType(type).size();
    };
    const size_t animals = count(GameEntityType::Animals);
    const size_t decorations = count(GameEntityType::Decorations);
    ChangePark(game, [](auto& park) {
        DevServer::Object(DevServer::Object(DevServer::Object(park, "path"), "Park"), "2000000000")["7"] =
            DevServer::JsonObject{{"prototype_id", 3}};
        // Two animals are spoilt, one by a list where a value belongs and one by a position so
        // large that adding to it overflows an int. The count must fall by exactly 2.
        DevServer::List(park, "animals").front().as_object()["gender"] = DevServer::JsonList();
        DevServer::List(park, "animals").back().as_object()["cell_x"] = INT_MAX;
        DevServer::List(park, "decorations").front().as_object()["cell_x"] = "nowhere";
        DevServer::List(park, "decorations").at(1).as_object()["cell_x"] = INT_MAX;
        // A well-formed number, but the park begins at column 50, so 20 lies outside it. Together
        // with the text and the INT_MAX above, this costs three decorations.
        DevServer::List(park, "decorations").back().as_object()["cell_x"] = 20;
    });
    game.Restart();
    EXPECT_EQ(count(GameEntityType::Animals), animals - 2);
    EXPECT_EQ(count(GameEntityType::Decorations), decorations - 3);
}

TEST(ParkLoading, ARestartEndsALoadThatIsUnderWay) {
    Game game;
    game.Start();
    auto& instances = game.Service<IInstanceManager>();
    const size_t ownObjects = instances.Own().EntityManager->GetEntities().size();
    ASSERT_TRUE(Core::TestConsole::Run("visit 1"));
    // Waits for a point in the middle of the load: the friend's park has over 100 entities, yet
    // the switch isn't finished. A restart must drop that half-built park at once.
    game.Until("the friend's ground",
               [&] { return instances.Friend() && instances.Friend()->EntityManager->GetEntities().size() > 100; });
    ASSERT_TRUE(instances.Switching());
    game.Service<Core::IGameRestarter>().RestartGame();
    EXPECT_EQ(instances.Friend(), nullptr);
    game.Until("half of the own park", [&] { return instances.Own().EntityManager->GetEntities().size() > 700; });
    // Again a load is caught halfway, this time of the own park. After the second restart the
    // count must match the first one, so no entity of the broken-off load is left behind.
    ASSERT_FALSE(instances.Own().Park->Stands());
    game.Restart();
    EXPECT_EQ(instances.Own().EntityManager->GetEntities().size(), ownObjects);
}

TEST(ParkLoading, AnExpansionKeepsThePathsAndBringsGround) {
    Game game;
    game.Start();
    Instance& own = game.Service<IInstanceManager>().Own();
    const Cell gate{74, 90};
    const int path = own.Paths->GetPathCardId(gate);
    ASSERT_NE(path, 0);
    EXPECT_TRUE(own.PathNetwork->IsNode(gate));
    const auto tiles = [&] { return own.EntityManager->GetEntitiesOfRendererLayer(RenderLayer::Ground).size(); };
    const size_t tilesBefore = tiles();

    VOPark larger = own.Park->ParkData();
    // Moves the left edge from 50 to 30 and widens the park by the same 20, so the right edge
    // stays where it was.
    larger.CellX -= 20;
    larger.CellWidth += 20;
    own.Park->ResizePark(larger);
    EXPECT_EQ(own.Paths->GetPathCardId(gate), path);
    EXPECT_EQ(tiles(), tilesBefore + 10 * 23);
    // This cell is at the new left edge and had no ground of the park before.
    EXPECT_NE(own.EntityManager->GetGroundEntity({30, 50}), nullptr);

    // A size that makes no sense is ignored, and the width stays at 50 + 20 = 70.
    larger.CellWidth = -1;
    own.Park->ResizePark(larger);
    EXPECT_EQ(own.Park->ParkData().CellWidth, 70);
}

TEST(ParkLoading, ANeighbourCanBeVisitedAndTheOwnParkIsStillThereAfterwards) {
    Game game;
    game.Start();
    auto& instances = game.Service<IInstanceManager>();
    const size_t ownObjects = instances.Own().EntityManager->GetEntities().size();

    ASSERT_TRUE(Core::TestConsole::Run("visit 1"));
    EXPECT_TRUE(instances.Switching());
    EXPECT_TRUE(game.Shows("LoadingScreen"));
    game.UntilGone("LoadingScreen");
    EXPECT_EQ(instances.Current().Park->ParkData().UserId, 1);
    // The path network of the friend's park must be ready too, with at least one cell to choose.
    EXPECT_TRUE(instances.Current().PathNetwork->GetRandomCell());
    EXPECT_FALSE(instances.Current().IsOwn);
    // Visitors are told from other entities by the start of their sprite name.
    const auto isVisitor = [](const auto& entity) { return entity->Renderer->SpriteName.starts_with("visitor."); };
    EXPECT_GT(std::ranges::count_if(instances.Current().EntityManager->GetEntities(), isVisitor), 5);

    // Nothing is waited for after this: the own park was kept during the visit and is current
    // again at once, with as many entities as before.
    ASSERT_TRUE(Core::TestConsole::Run("home"));
    EXPECT_TRUE(instances.Current().IsOwn);
    EXPECT_EQ(instances.Friend(), nullptr);
    EXPECT_EQ(instances.Own().EntityManager->GetEntities().size(), ownObjects);
}

TEST(ParkLoading, AFriendsParkThatCantBeLoadedLeavesThePlayerAtHome) {
    Game game;
    game.Start();
    auto& instances = game.Service<IInstanceManager>();
    game.Server.AddFault({.Kind = FaultKind::Exception, .Call = "park.getCompleteParkOfUser"});
    Engine::Object visitor;
    // The player's own id will do as the target, because the call for the park fails whoever is
    // asked for.
    game.Service<Core::IMessageBus>().Publish(
        SwitchToFriendParkMessage(&visitor, instances.Own().Park->ParkData().UserId));
    // The end of the switch is the sign that the attempt is over. Until then, being at home would
    // prove nothing.
    game.Until("the end of the try", [&] { return !instances.Switching(); });
    EXPECT_TRUE(instances.Current().IsOwn);
    game.UntilShown("StandardNotification");
}

}  // namespace
}  // namespace Verantis::Pavilo
