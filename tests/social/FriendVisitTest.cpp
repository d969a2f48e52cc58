/*
 * Plays visits to other players' parks in a running game with a development server behind it: the
 * way there behind the loading screen, the jobs done by tapping pins, the way home and the report
 * of the jobs. VisitFriend begins a visit, and GetVisitingFriend gives the running one until the
 * player is home again. Jobs are counted twice, at once by the visit and later by the server,
 * which hears of them when a star is complete, when the player leaves, or afterwards if that
 * failed. Many tests visit a hand-made friend whose numbers set where the visit starts, and enter
 * the friendship at the server separately where it matters.
 */
#include <gtest/gtest.h>

#include <utility>

#include "backend/Balance.h"
#include "backend/ILevel.h"
#include "backend/IUserManager.h"
#include "backend/Statistics.h"
#include "cards/ShopWindowAction.h"
#include "core/SimTickMessage.h"
#include "devserver/Life.h"
#include "devserver/Players.h"
#include "devserver/World.h"
#include "devserver/calls/Level.h"
#include "devserver/friends/FriendHelp.h"
#include "devserver/friends/Friends.h"
#include "engine/app/Application.h"
#include "engine/draw/Camera.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Interface.h"
#include "park/model/CameraMessages.h"
#include "park/model/IInstanceManager.h"
#include "park/model/SpatialModule.h"
#include "park/view/menu/ContextMenu.h"
#include "park/view/pins/PinLayer.h"
#include "social/friends/FriendJobReport.h"
#include "social/friends/FriendMessages.h"
#include "social/friends/FriendParkVisit.h"
#include "social/friends/IFriendsManager.h"
#include "tests/BackEnd.h"
#include "tests/Game.h"
#include "tests/devserver/Caller.h"
#include "ui/popups/StandardPopup.h"

namespace Verantis::Pavilo {

// Needed here just as the name of the window that OpenWindow is to open.
class ShopWindow;

namespace {

using DevServer::FaultKind;

class FriendVisitTest : public testing::Test {
protected:
    FriendVisitTest() { game.Start(); }

    // The change goes through the server, so this waits until the user carries the new name. The
    // other player's texts depend on it.
    void Introduce(const std::string& name) {
        auto& users = game.Service<IUserManager>();
        users.ChangeUserName(name);
        game.Until("the name", [&] { return users.User()->StoredUsername == name; });
    }
    // The loading screen and the name must be there right after the call, without a step of the
    // game in between. On return the camera has come to rest, so pins can be looked for.
    void Visit(const FriendPointer& visited) {
        friends.VisitFriend(visited, false);
        EXPECT_TRUE(game.Shows("LoadingScreen"));
        EXPECT_TRUE(game.ShowsTextWith(visited->Name));
        game.UntilGone("LoadingScreen");
        game.Wait(3);  // The clouds part, and the camera comes down.
    }
    FriendPointer FindFriend(const std::string& name) {
        FriendPointer found;
        // Writes to a local variable by reference, so the subscription must end before the method
        // does. That is what Dispose is for.
        const auto receive = [&](const FriendsChangedMessage& answer) {
            for (const FriendPointer& each : answer.Friends) {
                if (each->Name == name) found = each;
            }
        };
        auto token = game.Service<IMessageBus>().Subscribe<FriendsChangedMessage>(&listener, receive);
        // A refresh soon after the last one is turned down, so it is tried until it is accepted.
        // The subscription stands before that, so the answer cannot be missed.
        game.Until("a new list", [&] { return friends.RefreshFriends(); });
        game.Until(name, [&] { return found != nullptr; });
        token.Dispose();
        return found;
    }
    // There is no such visit at home, so call this between the start of a visit and the return.
    IFriendsUiSubject& Running() { return Engine::Need(friends.GetVisitingFriend()); }

    // Looks for the next job, and taps its pin.
    void Help() {
        const int before = Running().JobsDone();
        Running().FocusPin();
        std::optional<Engine::Vector2> pin;
        // The camera may still be gliding, and a tap would then miss. Two looks in a row must find
        // the pin less than 2 pixels apart: 400 and then 401 will do, 400 and then 430 will not.
        // If no pin is found in between, the comparison starts again.
        game.Until("a pin that only bobs", [&] {
            const auto last = std::exchange(pin, PinNearMiddle(250));
            return pin && last && (*pin - *last).Length() < 2;
        });
        game.TapAt(*pin);
        // The visit counts the job with the tap, without waiting for the server.
        EXPECT_EQ(Running().JobsDone(), before + 1);
    }
    // Gives the screen position of a pin within that many pixels of the point 640, 360, or
    // nothing. It goes through the kinds of job in their fixed order and takes the first that
    // fits, which need not be the nearest.
    static std::optional<Engine::Vector2> PinNearMiddle(float distance) {
        const PinLayer& pins = *Engine::Application::Current().Scene.FindComponent<PinLayer>();
        const Engine::Camera& camera = *Engine::Camera::Watching(Engine::Layer::Park);
        for (const char* job : {"clean", "feed", "occupy", "water", "dispose_waste"}) {
            const GameEntity* entity = pins.Find(job);
            const auto place = entity ? pins.MiddleOf(*entity) : std::nullopt;
            // A kind may have no pin at present, or one without a place.
            if (!place) continue;
            const Engine::Vector2 screen = camera.WorldToScreen(*place);
            if ((screen - Engine::Vector2{640, 360}).Length() < distance) return screen;
        }
        return {};
    }
    // With nine jobs done and one open there is a single sign left, so the tests know which one
    // they are moving about.
    void LookAtLastSign() {
        IFriend almostDone = lena;
        almostDone.JobsDone = 9;
        almostDone.JobsOpen = 1;
        Visit(std::make_shared<IFriend>(almostDone));
        Running().FocusPin();
        game.Until("the sign", [] { return PinNearMiddle(250).has_value(); });
    }
    void BringSignTo(Engine::Vector2 place) {
        const Engine::Camera& camera = *Engine::Camera::Watching(Engine::Layer::Park);
        const auto groundAt = [&](Engine::Vector2 screen) { return camera.ScreenRay(screen).OnGround(); };
        // The view has to move by the way from the ground below the target to the ground below the
        // sign. If the sign stands at 10 and the target shows 4, moving by 6 makes the target show
        // 10. A sign must lie within 700 pixels of the middle, or value() throws.
        const Engine::Vector3 way = groundAt(PinNearMiddle(700).value()) - groundAt(place);
        game.Service<IMessageBus>().Publish(MoveViewMessage(&listener, way));
        game.Step(1);
    }
    void BefriendLena() {
        game.Server.Visit([](DevServer::World& world) {
            // The back of the list is this client as long as nobody else has logged in. With Ben
            // at the same server it is the front.
            DevServer::Befriend(world, world.Players().back(), DevServer::PlayerCalled(world, "Lena"));
        });
    }
    void LetStarBringLevel() {
        game.Server.Visit([](DevServer::World& world) {
            DevServer::JsonObject& player = world.GetPlayer(world.Players().front()).Change();
            // One point short of the second level, so that whatever a star brings is enough to
            // reach it.
            DevServer::Object(player, "level")["xp"] = DevServer::ExperienceOf(2) - 1;
        });
    }
    int64_t JobsForLena() {  // That the back end has heard of.
        int64_t jobs = 0;
        game.Server.Visit([&](DevServer::World& world) {
            // Counts what this player has done for Lena, not what she has done in return.
            jobs = DevServer::JobsDone(world, world.Players().back(), DevServer::PlayerCalled(world, "Lena"));
        });
        return jobs;
    }
    void ExpectNoNews(NotificationType type) {  // Of what was told during the visit.
        // Asks the server's own list again and again, because news that the player has been told
        // of may take a moment to be removed there.
        game.Until("no news of it", [&] {
            DevServer::JsonList news;
            game.Server.Visit([&](DevServer::World& world) {
                news = DevServer::ReadList(world.GetPlayer(world.Players().front()).Read(), "notifications");
            });
            return std::ranges::none_of(
                news, [type](const DevServer::Json& each) { return DevServer::TypeOf(each.as_object()) == type; });
        });
    }
    void ExpectToBeAtHome() {
        game.UntilGone("LoadingScreen");
        // The park, the switch between parks and the visit are separate states, and each must be
        // back to rest. A visit left over here would get in the way of the next one.
        EXPECT_TRUE(parks.IsOwn());
        EXPECT_FALSE(parks.Switching());
        EXPECT_EQ(parks.Friend(), nullptr);
        EXPECT_EQ(friends.GetVisitingFriend(), nullptr);
    }

    Game game;
    Engine::Object listener;
    // Both references are bound before the constructor's body starts the game, so these members
    // have to stay below game.
    IFriendsManager& friends = game.Service<IFriendsManager>();
    IInstanceManager& parks = game.Service<IInstanceManager>();
    // Makes twelve jobs in total, two of them done. She is a friend to the client alone: the
    // server knows of no friendship until BefriendLena.
    const IFriend lena{.JobsDone = 2, .JobsOpen = 10, .UserId = 1, .Name = "Lena"};
};

// Ben plays beside this client, at the same back end.
TEST_F(FriendVisitTest, TwoPlayersBecomeFriendsAndOneHelpsTheOther) {
    Caller ben(game.Server.Address());
    ben.LogIn("ben");
    ben.Call("user", "changeUserName", {"Ben"});
    Introduce("Ada");
    friends.ValidateInvite("ben");
    game.UntilShown("StandardNotification");
    EXPECT_TRUE(game.ShowsTextWith("Ben has your invitation."));
    game.TapText("Close");
    // The first news that Ben has is the invitation, and its id is what accepting asks for.
    const DevServer::Json news = ben.Call("user", "getNotifications").at(0);
    ben.Call("friends", "acceptInvite", {news.at("params").at("id")});
    // The tick is published by hand, and the client is to learn of Ben's answer through it.
    game.Service<IMessageBus>().Publish(SimTickMessage(&listener));
    game.UntilShown("StandardBackendNotification");
    EXPECT_TRUE(game.ShowsTextWith("Ben is your friend now."));
    game.TapText("OK");

    game.Wait(3);
    const FriendPointer found = FindFriend("Ben");
    EXPECT_EQ(found->State, FriendState::Accepted);
    const int64_t experience = game.Service<IUserLevelProvider>().Level().Xp;
    LetStarBringLevel();
    Visit(found);
    EXPECT_EQ(Running().TotalJobs(), JobsForStar);
    // Nobody has asked for a pin here, so arriving has to bring a job into view. The wide distance
    // takes in nearly the whole width of the screen.
    game.Until("a job without looking for it", [] { return PinNearMiddle(640).has_value(); });
    EXPECT_TRUE(game.Shows("GiftshopButton"));
    const auto reports = [&] { return std::ranges::count(game.Server.Received(), "friends.jobDone"); };
    // Stops one job short of the star. Up to there the server must have heard nothing.
    for (int job = 1; job < JobsForStar; ++job) Help();
    EXPECT_EQ(reports(), 0);
    // Ben does his half in one call. The last job below then completes both halves, which the text
    // of the popup is about.
    ben.Call("friends", "jobDone", {game.Service<IUserManager>().User()->Id, 0, 0, JobsForStar});
    Help();
    game.UntilShown("StandardNotification");
    EXPECT_TRUE(game.ShowsTextWith("your two halves make a whole friendship star"));
    EXPECT_GT(game.Service<IUserLevelProvider>().Level().Xp, experience);
    game.TapText("Yes");
    game.Until("the own park", [&] { return parks.IsOwn(); });
    ExpectToBeAtHome();
    // The star has also brought a level. It is celebrated at home here, because the player chose
    // to leave.
    game.UntilShown("LevelUpNotification");
    EXPECT_TRUE(game.Shows("FriendsWindow"));
    // One report is Ben's own, the other holds this player's jobs together, sent when the last was
    // done.
    EXPECT_EQ(reports(), 2) << "with that of Ben";
    game.Wait(2.1);  // The friends window has just asked.
    EXPECT_EQ(FindFriend("Ben")->JobsDone, JobsForStar);
    ExpectNoNews(NotificationType::FriendHelped);
}

TEST_F(FriendVisitTest, WhoIsInvitedThoughTheyHaveAskedIsAFriendAtOnce) {
    Introduce("Ada");
    Visit(std::make_shared<IFriend>(lena));
    // The invitation comes in during the visit, so the client does not know of it when it sends
    // its own. Two invitations that cross make a friendship without anyone accepting.
    game.Server.Visit([](DevServer::World& world) {
        DevServer::Invite(world, DevServer::PlayerCalled(world, "Lena"), world.Players().back());
    });
    game.Tap("InviteButton");
    game.Until("the answer", [this] { return game.ShowsText("You and Lena are friends already."); });
    game.TapText("Close");
    ExpectNoNews(NotificationType::FriendInvitationAccepted);
}

TEST_F(FriendVisitTest, WhoStaysIsPraisedThereForANewLevel) {
    BefriendLena();
    LetStarBringLevel();
    Visit(std::make_shared<IFriend>(IFriend{.JobsOpen = JobsForStar, .UserId = 1, .Name = "Lena"}));
    // Sets the number of jobs in one go instead of tapping each pin. The cast to a reference
    // throws if the running visit is of another type.
    dynamic_cast<FriendParkVisit&>(Running()).UpdateJobs(JobsForStar);
    game.TapText("No");
    game.Wait(1.5);
    EXPECT_TRUE(game.Shows("LevelUpNotification"));
    EXPECT_FALSE(parks.IsOwn());
}

TEST_F(FriendVisitTest, TheViewGoesOnWhenNoSignIsInReachAndThePlayerRests) {
    LookAtLastSign();
    int moves = 0;
    game.Service<IMessageBus>().Subscribe<GlideMessage>(&listener, [&](const auto&) { ++moves; });
    // Far to the left but still on the screen, about 561 pixels from the middle. That is also
    // within the 700 in which BringSignTo can find the sign for the second move.
    BringSignTo({80, 400});
    Running().GoOn();
    EXPECT_EQ(moves, 0) << "The player sees it, and may be about to tap it.";
    BringSignTo({-2000, 400});
    Running().OnJobDone(Running());
    // Each tap begins the player's rest anew, so three seconds of tapping must not move the view.
    // It goes on after the taps have stopped.
    for (int tap = 0; tap < 3; ++tap) {
        game.TapAt({640, 200});
        game.Wait(1);
    }
    EXPECT_EQ(moves, 0) << "Taps would go astray.";
    game.Until("it", [&] { return moves > 0; });
}

TEST_F(FriendVisitTest, TheLastSignComesOutFromBelowTheWayHome) {
    LookAtLastSign();
    // The button belongs to the interface, so its place on the screen comes from the interface's
    // camera and not from that of the park.
    const Engine::Vector2 home =
        Engine::Application::Current().GetInterface().GetCamera().WorldToScreen(game.Find("LeaveButton")->Position());
    BringSignTo(home);
    EXPECT_FALSE(PinNearMiddle(250));
    // The sign is on the screen but covered by the button, where a tap would lead home. Unlike a
    // sign at the open edge, it has to be brought to the middle.
    Running().GoOn();
    game.Until("the sign", [] { return PinNearMiddle(250).has_value(); });
}

TEST_F(FriendVisitTest, WhatCantBeEnteredLeavesThePlayerAtHome) {
    for (const FaultKind kind : {FaultKind::Exception, FaultKind::Refuse, FaultKind::Garbage, FaultKind::Delay}) {
        SCOPED_TRACE(EnumName(kind));
        // Nine times is meant to outlast the repeated attempts, and a minute to outlast the game's
        // patience with a slow answer.
        game.Server.AddFault({.Kind = kind, .Call = "park.getCompleteParkOfUser", .Times = 9, .Seconds = 60});
        friends.VisitFriend(std::make_shared<IFriend>(lena), false);
        EXPECT_TRUE(game.Shows("LoadingScreen"));
        game.UntilShown("StandardNotification");
        ExpectToBeAtHome();
        EXPECT_TRUE(game.ShowsTextWith("We could not open this zoo."));
        game.TapText("OK");
        game.UntilGone("StandardNotification");
        // What is left of the nine would otherwise meet the next kind of fault, and in the end the
        // visit that has to succeed.
        game.Server.ClearFaults();
    }
    Visit(std::make_shared<IFriend>(lena));
    EXPECT_EQ(Running().TotalJobs(), 12);
}

TEST_F(FriendVisitTest, WhoIsCalledAwayOnTheWayStillArrives) {
    friends.VisitFriend(std::make_shared<IFriend>(lena), false);
    game.Until("the question for the park", [&] { return parks.Friend() != nullptr; });
    // Ten minutes away while the park is being fetched. The visit must carry on, not be given up
    // for lack of an answer.
    game.GoAway(600);
    game.UntilGone("LoadingScreen");
    EXPECT_FALSE(parks.IsOwn());
}

TEST_F(FriendVisitTest, TheBackKeyLeadsHome) {
    Visit(std::make_shared<IFriend>(lena));
    game.Press(Engine::Key::Escape);
    game.Until("the own park", [&] { return parks.IsOwn(); });
    ExpectToBeAtHome();
}

TEST_F(FriendVisitTest, ARestartOnTheWayOrInTheFriendsParkEndsTheVisit) {
    for (const bool arrived : {false, true}) {
        SCOPED_TRACE(arrived);
        friends.VisitFriend(std::make_shared<IFriend>(lena), false);
        // On the way, the friend is set but the park is still the player's own: true is not false.
        // After arriving it is no longer the own one: false is not true. So one condition catches
        // both moments.
        game.Until("the friend's park", [&] { return parks.Friend() && parks.IsOwn() != arrived; });
        game.Restart();
        ExpectToBeAtHome();
        EXPECT_FALSE(game.Shows("FriendParkUi"));
        EXPECT_TRUE(game.Shows("MainMenu"));
    }
}

TEST_F(FriendVisitTest, WhatIsLeftOfAVisitLeadsNowhere) {
    Visit(std::make_shared<IFriend>(IFriend{.JobsOpen = 3, .UserId = 1, .Name = "Lena"}));
    EXPECT_TRUE(game.Shows("FriendParkUi"));
    EXPECT_FALSE(game.Shows("GiftshopButton")) << "Only friends take presents.";
    Help();
    // Three were open and one is done.
    game.Expect("Progress", "Left to do: 2");
    const auto reports = [&] { return std::ranges::count(game.Server.Received(), "friends.jobDone"); };
    game.Server.AddFault({.Kind = FaultKind::Delay, .Call = "friends.jobDone", .Seconds = 1});
    IFriendsUiSubject& visit = Running();
    visit.GoBack();
    // The second call must change nothing. If it did, the jobs would be reported twice, which the
    // count at the end would show.
    visit.GoBack();
    EXPECT_FALSE(parks.IsOwn()) << "The loading screen covers it first.";
    game.Until("the own park", [&] { return parks.IsOwn(); });
    ExpectToBeAtHome();
    game.Until("the report", [&] { return reports() == 1; });
    // Longer than the delay of the report, so that a second one would have been seen by then.
    game.Wait(2);
    EXPECT_EQ(reports(), 1);
    EXPECT_TRUE(game.Shows("MainMenu"));
}

TEST_F(FriendVisitTest, WhoCannotPayForAPresentHearsSoThere) {
    BefriendLena();
    ChangePlayer(game.Server, [](auto& player) { DevServer::Object(player, "balance")["balance"] = 1; });
    // The balance was changed at the server, and the client takes it over when it starts.
    game.Restart();
    Visit(FindFriend("Lena"));
    game.Tap("GiftshopButton");
    game.Wait(2);
    game.Tap("GiftShopWindow/ButtonBuy");
    game.Until("the reason", [&] { return game.ShowsTextWith("You still need"); });
    EXPECT_FALSE(parks.IsOwn());
}

TEST_F(FriendVisitTest, WhatComesOnTheWayWaitsUntilThePlayerIsAtHome) {
    friends.VisitFriend(std::make_shared<IFriend>(lena), false);
    // The popup shows while the loading screen is up, is put aside on arrival and comes back when
    // the player is home. It must be neither lost nor shown in the friend's park.
    game.Service<IMessageBus>().Publish(Popup(&listener, {.Title = "News", .Content = "from home"}));
    EXPECT_TRUE(game.Shows("StandardNotification"));
    game.UntilGone("LoadingScreen");
    EXPECT_FALSE(parks.IsOwn());
    EXPECT_FALSE(game.Shows("StandardNotification"));
    Running().GoBack();
    game.UntilShown("StandardNotification");
    EXPECT_TRUE(parks.IsOwn());
    EXPECT_TRUE(game.ShowsTextWith("from home"));
}

TEST_F(FriendVisitTest, WhoeverIsOnTheWayToSomebodyElseIsNotLedHomeFromThere) {
    game.Server.Visit([](DevServer::World& world) {
        DevServer::Befriend(world, world.Players().back(), DevServer::PlayerCalled(world, "Lena"));
    });
    Visit(std::make_shared<IFriend>(IFriend{.JobsOpen = JobsForStar, .UserId = 1, .Name = "Lena"}));
    dynamic_cast<FriendParkVisit&>(Running()).UpdateJobs(JobsForStar);
    game.Until("the question", [&] { return game.ShowsTextWith("Everything in Lena's zoo is shining"); });
    Running().GoBack();
    game.Until("the own park", [&] { return parks.IsOwn(); });
    friends.VisitFriend(std::make_shared<IFriend>(IFriend{.UserId = 2, .Name = "Mia"}), false);
    game.UntilGone("LoadingScreen");
    // This answers the question from Lena's zoo, which is still open. It asked about leaving her,
    // so saying yes must not end the visit to Mia.
    game.TapText("Yes");
    game.UntilGone("StandardNotification");
    EXPECT_EQ(Running().Friend()->Name, "Mia");
}

TEST_F(FriendVisitTest, WhoHasLeftIsNotAskedWhetherTheyWantToLeave) {
    BefriendLena();
    Visit(std::make_shared<IFriend>(IFriend{.JobsOpen = JobsForStar, .UserId = 1, .Name = "Lena"}));
    // The question about leaving follows the answer to this call. Five seconds let the player go
    // home and on to Mia before it arrives.
    game.Server.AddFault({.Kind = FaultKind::Delay, .Call = "friends.getStars", .Times = -1, .Seconds = 5});
    dynamic_cast<FriendParkVisit&>(Running()).UpdateJobs(JobsForStar);
    // The server must have the star before the player leaves, so that what is tested is the late
    // answer and not a missing report.
    game.Until("the star", [&] { return JobsForLena() == JobsForStar; });
    Running().GoBack();
    game.Until("the own park", [&] { return parks.IsOwn(); });
    friends.VisitFriend(std::make_shared<IFriend>(IFriend{.UserId = 2, .Name = "Mia"}), false);
    game.UntilGone("LoadingScreen");
    // Outlasts the delay, so the answer for Lena comes in during the visit to Mia.
    game.Wait(8);
    EXPECT_FALSE(game.ShowsTextWith("Everything in Lena's zoo is shining"));
    EXPECT_EQ(Running().Friend()->Name, "Mia");
}

TEST_F(FriendVisitTest, WhoseFriendshipEndsWhileTheyHelpIsToldAndLedHome) {
    BefriendLena();
    Visit(std::make_shared<IFriend>(IFriend{.JobsOpen = JobsForStar, .UserId = 1, .Name = "Lena"}));
    game.Server.Visit([](DevServer::World& world) {
        const int64_t helper = world.Players().back();
        // Lena ends the friendship at the server while the client still takes her for a friend. It
        // finds out from the answer to the report that the finished jobs set off.
        DevServer::Part(world, 1, DevServer::Whole(*DevServer::FindTie(world, 1, helper), "id"));
    });
    dynamic_cast<FriendParkVisit&>(Running()).UpdateJobs(JobsForStar);
    game.Until("the reason", [&] { return game.ShowsTextWith("Lena has ended your friendship."); });
    EXPECT_FALSE(parks.IsOwn());
    game.TapText("OK");
    game.Until("the own park", [&] { return parks.IsOwn(); });
    ExpectToBeAtHome();
}

TEST_F(FriendVisitTest, NobodyBuildsInAFriendsPark) {
    // Opens the shop, reads whether the button for placing can be used and closes it again, so
    // that it can be asked at home and in the friend's park. The answer at home shows that the
    // button works at all.
    const auto canBuild = [&] {
        auto action = std::make_shared<ShopWindowAction>();
        action->IsOpenLibrary = true;
        game.Service<IMessageBus>().Publish(OpenWindow<ShopWindow>(&listener, action));
        game.UntilShown("ShopWindow");
        game.Wait(1);
        const bool usable = game.Get<Engine::Button>("ShopWindow/ButtonPlace").Usable();
        game.Tap("ShopWindow/CloseButton");
        game.UntilGone("ShopWindow");
        return usable;
    };
    EXPECT_TRUE(canBuild());
    Visit(std::make_shared<IFriend>(lena));
    EXPECT_FALSE(canBuild());

    // The own park is resized with its own data during the visit, which must not open the friend's
    // park for building.
    parks.Own().Park->ResizePark(VOPark(parks.Own().Park->ParkData()));  // What was paid for at home comes late.
    int menus = 0;
    game.Service<IMessageBus>().Subscribe<ShowContextMenuMessage>(&listener, [&](const auto&) { ++menus; });
    const auto homes = parks.Friend()->EntityManager->GetEntitiesOfType(GameEntityType::Enclosures);
    // Brings an enclosure to the middle of the screen, so that the tap there meets something that
    // could have a menu.
    game.Service<IMessageBus>().Publish(FocusMessage(&listener, homes.front()->Spatial->Anchor()));
    game.Wait(1);
    game.TapAt({640, 360});
    EXPECT_EQ(menus, 0);
}

// The connection is lost on the way home. What the player has done is told when it is back, unless it is another day.
TEST_F(FriendVisitTest, JobsThatTheBackEndHasNotHeardOfAreReportedLater) {
    BefriendLena();
    const auto done = [&] { return JobsForLena(); };
    const auto reports = [&] { return std::ranges::count(game.Server.Received(), "friends.jobDone"); };
    const auto helpInVain = [&] {
        Visit(std::make_shared<IFriend>(IFriend{.JobsOpen = 5, .UserId = 1, .Name = "Lena"}));
        dynamic_cast<FriendParkVisit&>(Running()).UpdateJobs(1);
        game.Server.AddFault({.Kind = FaultKind::Drop, .Call = "friends.jobDone", .Times = -1});
        // The number of reports grows over the rounds, so the three attempts are counted from
        // here.
        const auto before = reports();
        Running().GoBack();
        game.Until("the last attempt", [&] { return parks.IsOwn() && reports() >= before + 3; });
        game.Server.ClearFaults();
    };
    for (const bool nextDay : {false, true}) {
        SCOPED_TRACE(nextDay);
        helpInVain();
        // The day has to pass before the restart, as the new session decides whether the report
        // still counts. On the same day one job is booked; a day later it is dropped, and the new
        // day's count stays at 0.
        if (nextDay) game.Server.AdvanceTime(DevServer::SecondsOfDay);
        game.Restart();
        if (!nextDay) game.Until("the report", [&] { return done() == 1; });
    }
    game.Wait(1);
    EXPECT_EQ(done(), 0);

    // This time there is no restart: the report has to go out by itself when the connection is
    // back.
    helpInVain();
    EXPECT_FALSE(FriendJobReport::Lost().empty()) << "The game may end before it is heard.";
    game.Until("the report, as soon as there is a connection",
               [&] { return done() == 1 && FriendJobReport::Lost().empty(); });

    // Two reports wait, for different friends. Lena's own numbers say 1 job done and her report
    // says 3, so the visit starts at 3: the numbers are not added up to 4, and the report for the
    // other friend plays no part.
    FriendJobReport::Of(1, 3).Keep();
    FriendJobReport::Of(2, 1).Keep();
    Visit(std::make_shared<IFriend>(IFriend{.JobsDone = 1, .JobsOpen = 4, .UserId = 1, .Name = "Lena"}));
    EXPECT_EQ(Running().JobsDone(), 3) << "Whoever comes back at once goes on from there.";
}

TEST_F(FriendVisitTest, AStarThatIsBookedAfterTheVisitCountsForItsTask) {
    BefriendLena();
    // Stands for a visit that ended without its report getting through. It is sent without any new
    // visit.
    FriendJobReport::Of(1, JobsForStar).Keep();
    // A friendship star has two halves, and this player has done one of them.
    game.Until("half a star",
               [&] { return game.Service<IStatistics>().GetStatValue(StatisticTypes::FriendStarsGathered) == 0.5F; });
}

TEST_F(FriendVisitTest, ANewDayBeginsWithAllJobsOpen) {
    Visit(std::make_shared<IFriend>(lena));
    EXPECT_EQ(Running().JobsDone(), 2);
    // The day changes during the visit. The two jobs done before belong to the old day, so the
    // count falls from 2 to 0.
    game.GoAway(DevServer::SecondsOfDay);
    game.Until("the new day", [&] { return Running().JobsDone() == 0; });
}

TEST_F(FriendVisitTest, WhatIsLeftToDoCanBePaidFor) {
    Introduce("Ada");
    BefriendLena();
    // Keeps the news empty throughout, so that no popup about the new friends comes between the
    // taps.
    game.Server.AddFault({.Kind = FaultKind::Change, .Call = "user.getNotifications", .Times = -1, .Message = "[]"});
    Visit(std::make_shared<IFriend>(IFriend{.JobsOpen = 10, .UserId = 1, .Name = "Lena"}));
    Help();
    // A reference, so it shows the balance after paying, while the number below keeps the one from
    // before.
    const auto& balance = game.Service<IBalanceProvider>().GetBalance();
    const int64_t diamonds = balance.Premium;
    game.Tap("CompleteJobs");
    game.TapText("Yes");
    game.Until("the star", [&] { return game.ShowsTextWith("Everything in Lena's zoo is shining"); });
    EXPECT_EQ(JobsForLena(), JobsForStar);
    EXPECT_EQ(Running().JobsDone(), JobsForStar);
    EXPECT_LT(balance.Premium, diamonds);
    EXPECT_FALSE(game.Shows("CompleteJobs"));
    game.TapText("Yes");
    game.UntilShown("FriendsWindow");

    game.Server.Visit([](DevServer::World& world) {
        DevServer::Befriend(world, world.Players().back(), DevServer::PlayerCalled(world, "Tom"));
    });
    // The friends window has just asked for the list. The refresh is tried once here, so it has to
    // wait until it will be accepted.
    game.Wait(2.1);
    friends.RefreshFriends();
    game.Until("a friend in need", [&] { return game.Get<Engine::Button>("HandleAllFriends").Usable(); });
    game.Tap("HandleAllFriends");
    // Tom's zoo is the one in need: Lena's was finished and paid for above.
    EXPECT_TRUE(game.ShowsTextWith("Zoos that need help: 1"));
    game.TapText("Yes");
    game.Until("the news", [&] { return game.ShowsTextWith("All your friends' zoos are in perfect order."); });
    game.Until("nobody in need", [&] { return !game.Get<Engine::Button>("HandleAllFriends").Usable(); });
}

TEST_F(FriendVisitTest, JobsCountAlsoWhenTheGameEndsInTheFriendsPark) {
    BefriendLena();
    Visit(std::make_shared<IFriend>(IFriend{.JobsOpen = 10, .UserId = 1, .Name = "Lena"}));
    Help();
    // More than a minute passes without a report, which shows that the jobs are not sent from time
    // to time during the visit.
    game.Wait(61);
    EXPECT_EQ(JobsForLena(), 0) << "They are told when the player leaves.";
    game.Restart();
    game.Until("the report", [&] { return JobsForLena() == 1; });

    Visit(std::make_shared<IFriend>(IFriend{.JobsDone = 1, .JobsOpen = 9, .UserId = 1, .Name = "Lena"}));
    Help();
    Caller otherDevice(game.Server.Address());
    // Logs in as the same player, which ends the session of the game. The report on the way home
    // then fails, is kept, and goes out after the next start. The server's count rises from 1 to
    // 2.
    otherDevice.LogIn("test-device");
    Running().GoBack();
    game.Until("the reason", [&] { return game.ShowsTextWith("on another device"); });
    game.TapText("OK");
    game.Start();
    game.Until("the report after another login", [&] { return JobsForLena() == 2; });

    Visit(std::make_shared<IFriend>(IFriend{.JobsDone = 2, .JobsOpen = 8, .UserId = 1, .Name = "Lena"}));
    Help();
    // The same again with a server that is closed for a while: the third job must arrive after the
    // next start.
    game.Server.AddFault({.Kind = FaultKind::Maintenance, .Call = "friends.jobDone", .Message = "Back at noon."});
    Running().GoBack();
    game.TapText("Try again");
    game.Start();
    game.Until("the report after the maintenance", [&] { return JobsForLena() == 3; });
    // The lost session and the maintenance are meant to leave errors behind.
    game.Errors.clear();
}

}  // namespace
}  // namespace Verantis::Pavilo
