#include <gtest/gtest.h>

#include "core/IGameRestarter.h"
#include "core/ParkSwitchedMessage.h"
#include "engine/app/Application.h"
#include "engine/draw/Camera.h"
#include "park/model/CameraMessages.h"
#include "park/model/IInstanceManager.h"
#include "park/view/pins/PinLayer.h"
#include "social/friends/FriendsService.h"
#include "social/friends/IFriendsManager.h"
#include "tests/Game.h"

namespace Verantis::Pavilo {
namespace {

using DevServer::FaultKind;

class FriendVisitTest : public testing::Test {
protected:
    FriendVisitTest() { game.Start(); }

    void Visit(const IFriend& visited) {
        friends.VisitFriend(std::make_shared<IFriend>(visited), false);
        EXPECT_TRUE(game.Shows("LoadingScreen"));
        EXPECT_TRUE(game.ShowsTextWith(visited.Name));
        game.UntilGone("LoadingScreen");
    }
    IFriendsUiSubject& Running() { return Engine::Need(friends.GetVisitingFriend()); }

    // Looks for the next job, and taps its pin.
    void Help() {
        const PinLayer& pins = *Engine::Application::Current().Scene.FindComponent<PinLayer>();
        const int before = Running().JobsDone();
        Running().FocusPin();
        const GameEntity* entity = nullptr;
        game.Until("a pin", [&] {
            for (const char* job : {"clean", "feed", "occupy", "water", "dispose_waste"}) {
                if (!entity) entity = pins.Find(job);
            }
            return entity != nullptr;
        });
        game.TapAt(Engine::Camera::Watching(Engine::Layer::Park)->WorldToScreen(pins.MiddleOf(*entity).value()));
        EXPECT_EQ(Running().JobsDone(), before + 1);
    }
    void ExpectToBeAtHome() {
        game.UntilGone("LoadingScreen");
        EXPECT_TRUE(parks.IsOwn());
        EXPECT_FALSE(parks.Switching());
        EXPECT_EQ(parks.Friend(), nullptr);
        EXPECT_EQ(friends.GetVisitingFriend(), nullptr);
    }

    Game game;
    IFriendsManager& friends = game.Service<IFriendsManager>();
    IInstanceManager& parks = game.Service<IInstanceManager>();
    const IFriend lena{.JobsDone = 2, .JobsOpen = 10, .UserId = 1, .Name = "Lena"};
};

TEST_F(FriendVisitTest, TheTenthJobBringsTheStarAndTheWayHome) {
    Visit(lena);
    EXPECT_EQ(Running().TotalJobs(), 12);
    EXPECT_EQ(Running().JobsDone(), 2);
    for (int job = 3; job < 10; ++job) Help();
    const auto reported = [&] { return std::ranges::count(game.Server.Received(), "friends.jobDone"); };
    EXPECT_EQ(reported(), 0);
    game.Service<FriendsService>().jobDone.SetResult({.JobsOpen = 2, .JobsDone = 10});
    Help();
    game.UntilShown("StandardNotification");
    EXPECT_TRUE(game.ShowsTextWith("Lena"));
    game.TapText("Yes");
    game.Until("the own park", [&] { return parks.IsOwn(); });
    ExpectToBeAtHome();
}

}  // namespace
}  // namespace Verantis::Pavilo
