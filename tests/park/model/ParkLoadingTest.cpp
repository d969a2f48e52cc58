#include <gmock/gmock.h>

#include "park/model/EntityMessages.h"
#include "park/model/IInstanceManager.h"
#include "park/model/ParkMessages.h"
#include "park/model/ParkSimulator.h"
#include "park/model/SpatialModule.h"
#include "tests/Game.h"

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
    game.Until("a simulation",
               [&] { return game.Service<ParkSimulator>().GetCurrentParkState().TargetVisitorCount() > 0; });
}

TEST(ParkLoading, AFriendCanBeVisitedAndTheOwnParkIsStillThereAfterwards) {
    Game friendsGame;
    friendsGame.Start();
    auto& instances = friendsGame.Service<IInstanceManager>();
    auto& bus = friendsGame.Service<Core::IMessageBus>();
    Engine::Object visitor;
    const size_t ownObjects = instances.Own().EntityManager->GetEntities().size();
    const int ownId = instances.Own().Park->ParkData().UserId;

    bus.Publish(SwitchToFriendParkMessage(&visitor, ownId));  // The only player there is.
    EXPECT_TRUE(instances.Switching());
    friendsGame.Until("the visit", [&] { return !instances.Switching(); });
    EXPECT_FALSE(instances.Current().IsOwn);
    EXPECT_FALSE(ParkManager::InOwnPark);

    bus.Publish(SwitchToOwnParkMessage(&visitor));
    EXPECT_TRUE(instances.Current().IsOwn);
    EXPECT_TRUE(ParkManager::InOwnPark);
    EXPECT_EQ(instances.Friend(), nullptr);
    EXPECT_EQ(instances.Own().EntityManager->GetEntities().size(), ownObjects);
}

TEST(ParkLoading, AFriendsParkThatCantBeLoadedLeavesThePlayerAtHome) {
    Game game;
    game.Start();
    auto& instances = game.Service<IInstanceManager>();
    game.Server.AddFault({.Kind = FaultKind::Exception, .Call = "park.getCompleteParkOfUser"});
    Engine::Object visitor;
    game.Service<Core::IMessageBus>().Publish(
        SwitchToFriendParkMessage(&visitor, instances.Own().Park->ParkData().UserId));
    game.Until("the end of the try", [&] { return !instances.Switching(); });
    EXPECT_TRUE(instances.Current().IsOwn);
    EXPECT_TRUE(ParkManager::InOwnPark);
    game.UntilShown("StandardNotification");
}

}  // namespace
}  // namespace Verantis::Pavilo
