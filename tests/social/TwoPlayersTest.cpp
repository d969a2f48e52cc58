/*
 * Plays friendship between two accounts at one development server: the first is driven through the
 * game and its windows, the second by direct back-end calls alone. The tests make them friends,
 * then check visits, help and the news of both. What one side does reaches the other with a delay,
 * so steps that depend on it wait for the screen or a value to change. Some tests also edit the
 * server's state or make calls fail.
 */
#include <gmock/gmock.h>

#include <algorithm>

#include "backend/IUserManager.h"
#include "backend/UserService.h"
#include "devserver/Life.h"
#include "devserver/World.h"
#include "park/model/EntityManager.h"
#include "park/model/IInstanceManager.h"
#include "park/model/PinModule.h"
#include "park/objects/AnimalDataProvider.h"
#include "social/friends/FriendMessages.h"
#include "social/friends/FriendParkVisit.h"
#include "social/friends/FriendsService.h"
#include "tests/Game.h"
#include "tests/devserver/Caller.h"
#include "ui/popups/PopupManager.h"

namespace Verantis::Pavilo {
namespace {

// Ada plays, and Ben is at the same back end with a client of his own.
class TwoPlayersTest : public testing::Test {
protected:
    // The game logs in before Ben, so hers is the first account in the world, which the last test
    // relies on. Others find her by name, and her renaming takes a while, so Ben asks until the
    // back end knows it.
    TwoPlayersTest() {
        game.Start();
        ben.LogIn("ben");
        ben.Call("user", "changeUserName", {"Ben"});
        game.Service<UserService>().changeUserName("Ada");
        game.Until("Ada's name", [&] { return ben.Call("friends", "validateInvite", {"Ada"}).at("state") == 0; });
    }
    void HearNews(const std::string& text) {
        game.Service<UserService>().getNotifications();
        game.Until(text, [&] { return game.ShowsTextWith(text); });
    }
    // Needs a friendship the back end already knows. Empty lists are passed over, so the wait ends
    // with the first one that has somebody in it; with two players that is Ben.
    FriendPointer FriendOfAda() {
        game.Service<IMessageBus>().Subscribe<FriendsChangedMessage>(&listener, [this](const auto& message) {
            if (!message.Friends.empty()) found = message.Friends.front();
        });
        game.Wait(2.1);  // She has just asked.
        friends.RefreshFriends();
        game.Until("her friends", [&] { return found != nullptr; });
        return found;
    }

    // The order matters: ben needs the server's address from game, and the references below take
    // their services from it.
    Game game;
    Caller ben{game.Server.Address()};
    Engine::Object listener;
    FriendPointer found;
    IFriendsManager& friends = game.Service<IFriendsManager>();
    IInstanceManager& parks = game.Service<IInstanceManager>();
};

TEST_F(TwoPlayersTest, BecomeFriendsVisitAndHelp) {
    ben.Call("friends", "createInviteByUsername", {"Ada"});
    game.TapText("Friends");
    game.UntilShown("FriendsWindow");
    HearNews("Ben (level 1)");
    // Both answers are made to fail first, so the Yes after the loop is the first to get through.
    for (const auto& [answer, call] : {std::pair("No", "friends.declineInvite"), {"Yes", "friends.acceptInvite"}}) {
        game.Server.AddFault({.Kind = DevServer::FaultKind::Drop, .Call = call, .Times = 3});
        game.TapText(answer);
        game.TapText("OK");  // That did not work, so his question comes back.
    }
    game.TapText("Yes");
    game.Until("Ben among her friends", [&] { return game.ShowsText("Ben"); });
    game.Tap("FriendsWindow/CloseButton");

    constexpr int Bench = 42;
    const DevServer::JsonObject bench{
        {"action", "createDecoration"}, {"prototype_id", Bench}, {"cell_x", 52}, {"cell_y", 50}, {"flipped", false}};
    // Built by a direct call, so the game can only learn of it by loading his park.
    const DevServer::Json built = ben.Call("park", "executeBatch", {DevServer::JsonList{bench}, 0, "main"});
    ASSERT_EQ(built.at("batch").at(0).at("success"), true);

    const FriendPointer friendOfAda = FriendOfAda();
    EXPECT_EQ(friendOfAda->Name, "Ben");
    friends.VisitFriend(friendOfAda, false);
    game.UntilGone("LoadingScreen");
    ASSERT_NE(parks.Friend(), nullptr);
    EXPECT_FALSE(parks.Friend()->EntityManager->GetNonGroundEntitiesAt({52, 50}, true).empty()) << "what Ben has built";
    auto& visit = dynamic_cast<FriendParkVisit&>(*friends.GetVisitingFriend());
    EXPECT_EQ(visit.TotalJobs(), 10);
    visit.UpdateJobs(10);
    game.UntilShown("StandardNotification");
    game.TapText("Yes");
    game.Until("home", [&] { return parks.IsOwn() && !game.Shows("LoadingScreen"); });

    game.Server.AdvanceTime(DevServer::SecondsOfDay);
    const DevServer::Json news = ben.Call("user", "getNotifications");
    // Boost.JSON writes 0.5 as 5E-1 and keeps members in the order they were added; her ten jobs
    // count as half.
    EXPECT_NE(boost::json::serialize(news).find(R"({"count":5E-1,"username":"Ada"})"), std::string::npos);
}

// The window has asked for the friends a moment before, and doesn't again so soon.
TEST_F(TwoPlayersTest, AnOpenFriendsWindowShowsWhoAcceptsAnInvitation) {
    game.TapText("Friends");
    game.UntilShown("FriendsWindow");
    // The invitation is carried out and only the answers get lost, so Ben can accept below what
    // she is told has failed.
    game.Server.AddFault({.Kind = DevServer::FaultKind::Lose, .Call = "friends.createInviteByUsername", .Times = 3});
    friends.ValidateInvite("Ben");
    game.Until("the invitation", [&] { return game.ShowsTextWith("Invited on"); });
    game.TapText("OK");  // It seemed to fail.
    game.Wait(2.1);
    const auto questions = [&] { return std::ranges::count(game.Server.Received(), "friends.getFriends"); };
    const auto before = questions();
    friends.RefreshFriends();
    // The list she gets was asked for before he accepts, so it can't contain him yet.
    game.Until("her question", [&] { return questions() > before; });
    const DevServer::Json news = ben.Call("user", "getNotifications").at(0);
    ben.Call("friends", "acceptInvite", {news.at("params").at("id")});
    game.Wait(10);
    EXPECT_TRUE(game.ShowsTextWith("Ben is your friend now."));
    game.Until("a friend", [&] { return !game.ShowsTextWith("Invited on"); });
}

TEST_F(TwoPlayersTest, WhoInviteEachOtherAreFriends) {
    game.TapText("Friends");
    game.UntilShown("FriendsWindow");
    ben.Call("friends", "createInviteByUsername", {"Ada"});
    // Nobody accepts anything: her invitation meets his, and that is enough.
    friends.ValidateInvite("Ben");
    game.Until("the news", [&] { return game.ShowsTextWith("Ben is your friend now."); });
}

// But what she has done herself, and the back end doesn't know of yet, stays done.
TEST_F(TwoPlayersTest, HelpShowsInThePark) {
    ben.Call("friends", "createInviteByUsername", {"Ada"});
    friends.ValidateInvite("Ben");
    FriendOfAda();
    const int ada = game.Service<IUserManager>().User()->Id;
    const IEntityManager& park = *parks.Own().EntityManager;
    const auto animals = park.GetModules<AnimalDataProvider>(GameEntityType::Animals);
    ASSERT_GT(animals.size(), 10U) << "more than are helped";
    AnimalDataProvider& hungry = *animals.front();
    // Server and game are made to disagree: each animal has 50 fun there and 100 here, and the
    // hungry one has no food in either. Ten jobs can't reach more than ten animals, so fun above
    // 90 for all of them shows that the server's 50 didn't overwrite hers.
    game.Server.Visit([&](DevServer::World& world) {
        DevServer::JsonObject& state = DevServer::Object(world.GetPlayer(ada).Change(), "park");
        for (DevServer::Json& animal : DevServer::List(state, "animals")) {
            animal.as_object()["current_fun"] = 50;
            if (DevServer::Whole(animal.at("id")) == hungry.Id()) animal.as_object()["current_food"] = 0;
        }
    });
    for (const AnimalDataProvider* animal : animals) animal->Data().CurrentFun = 100;
    hungry.Data().CurrentFood = 0;
    hungry.OnOwnerSet();
    // Bound by reference because it is read again after the help; a copy would still contain the
    // pin.
    const auto& pins = hungry.Owner->GetModule<PinModule>()->VisiblePins();
    ASSERT_THAT(pins, testing::Contains("feed"));

    ben.Call("friends", "jobDone", {ada, 0, 0, 10});
    HearNews("Ben has helped in your zoo");
    game.Until("a fed animal", [&] { return hungry.Data().CurrentFood > 90; });
    EXPECT_THAT(pins, testing::Not(testing::Contains("feed")));
    EXPECT_TRUE(std::ranges::all_of(animals, [](const auto* animal) { return animal->Data().CurrentFun > 90; }));
}

TEST_F(TwoPlayersTest, WhoHelpEachOtherHearOfAWholeStar) {
    ben.Call("friends", "createInviteByUsername", {"Ada"});
    friends.ValidateInvite("Ben");
    const int friendOfAda = FriendOfAda()->UserId;
    bool hasHelped = false;
    game.Service<FriendsService>().jobDone.Call(
        &listener, [&](const JobDoneResult&) { hasHelped = true; }, {}, friendOfAda, 0, 0, JobsForStar);
    // Her help has to be in before his, or his news couldn't say "too".
    game.Until("her help", [&] { return hasHelped; });
    ben.Call("friends", "jobDone", {game.Service<IUserManager>().User()->Id, 0, 0, JobsForStar});
    HearNews("Ben has helped you today, too");
}

TEST_F(TwoPlayersTest, WhoVisitsANewFriendNeedsNoNewsOfThem) {
    const auto news = [&](const std::string& type) {
        DevServer::JsonList all;
        game.Server.Visit([&](DevServer::World& world) {
            all = DevServer::List(world.GetPlayer(world.Players().front()).Change(), "notifications");
        });
        return boost::json::serialize(all).find("\"type\":" + type) != std::string::npos;
    };
    friends.ValidateInvite("Ben");
    game.TapText("Close");
    PopupManager::Instance()->SetHandsAreFull(true);
    ben.Call("friends", "acceptInvite", {ben.Call("user", "getNotifications").at(0).at("params").at("id")});
    game.Service<UserService>().getNotifications();
    const FriendPointer friendOfAda = FriendOfAda();
    // The server must still hold the news here, or its absence after the visit would prove
    // nothing.
    ASSERT_TRUE(news("101"));
    friends.VisitFriend(friendOfAda, false);
    game.Until("no news of him", [&] { return !news("101"); });
}

}  // namespace
}  // namespace Verantis::Pavilo
