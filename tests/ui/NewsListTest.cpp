/*
 * Plays the game against the development server and checks how notifications from there are told:
 * together in a list, in a banner, or in a popup of their own. The helpers change the player's
 * data on the server and then ask the game to refresh, which is how the news arrives. Unread looks
 * at the same data again, so a test can tell what was merely shown from what counts as read. How
 * long the player has been in the game, and when they last touched the screen, decides the form,
 * hence the many waits before the first news.
 */
#include <gtest/gtest.h>

#include "cards/ICardManager.h"
#include "core/IGameRestarter.h"
#include "devserver/World.h"
#include "devserver/calls/Cards.h"
#include "devserver/calls/Notifications.h"
#include "tests/BackEnd.h"
#include "tests/Game.h"
#include "ui/popups/BannerNotification.h"
#include "ui/popups/IBackendNotificationManager.h"

using namespace Verantis::Core;
using DevServer::JsonList;
using DevServer::JsonObject;

namespace {

class NewsListTest : public testing::Test {
protected:
    // One refresh after the loop, so what is passed in one call reaches the game together. Tests
    // that want news to trickle in call this once for each.
    void Tell(const std::vector<std::pair<NotificationType, JsonObject>>& news) {
        for (const auto& [type, parameters] : news) TellPlayer(game.Server, type, parameters);
        game.Service<IBackendNotificationManager>().RefreshNotifications();
    }
    // Empties the places with ids 1 and 2 by replacing their whole entries, so nothing of the
    // former contract remains. Two places at once are what the "(2x)" and "All staff" checks need.
    void LetStaffLeave() {
        ChangePlayer(game.Server, [](JsonObject& player) {
            for (auto& each : DevServer::List(player, "employees")) {
                if (DevServer::Whole(each.at("id")) <= 2) {
                    each = {{"id", each.at("id")}, {"locked", false}, {"employee_id", 1}, {"expires", 0}};
                }
            }
        });
        game.Service<IBackendNotificationManager>().RefreshNotifications();
    }
    // The callback only reads; the list is copied out, so it is a snapshot and has to be fetched
    // again for each check, as the Until conditions do.
    JsonList Unread() {
        JsonList unread;
        ChangePlayer(game.Server, [&](JsonObject& player) { unread = DevServer::List(player, "notifications"); });
        return unread;
    }

    Game game;
};

TEST_F(NewsListTest, TellsTogetherWhatCameTogether) {
    using enum NotificationType;
    game.Start();
    const auto oak = game.Service<Verantis::Pavilo::ICardManager>().GetCard(501);
    // The cards are added on the server alone. The game's own card object, fetched before, is
    // expected to catch up by the end, after the FreeCards news was told.
    game.Server.Visit([](DevServer::World& world) { DevServer::AddCards(world, world.Players().back(), 501, 2); });
    const auto contest = [](int number) {
        return JsonObject{{"group", 1},     {"contest", number},  {"card_id", 101},       {"position", 2},
                          {"reward", true}, {"reward_amount", 3}, {"reward_card_id", 104}};
    };
    // Seven notifications: six are told in one list, while the invitation needs a yes or no and
    // gets a popup after it. The two contests differ only in their number, so both 771 and 772
    // must be found.
    Tell({{DailyBooster, {{"quality", 3}}},
          {GuildContestEnded, contest(771)},
          {GuildContestEnded, contest(772)},
          {FreeCards, {{"cards", JsonList{501}}}},
          {FriendInvitationAccepted, {{"username", "Lena"}}},
          {FriendInvitationAccepted, {{"username", "Tom"}}},
          {FriendInvitation, {{"id", 7}, {"username", "Zoë"}, {"user_level", 9}}}});
    game.UntilShown("NewsListNotification/PopupButton");
    for (const char* name : {"Lena", "Tom", "Gold pack", "New among your cards: Oak", "771", "772"})
        EXPECT_TRUE(game.ShowsTextWith(name)) << name;
    EXPECT_FALSE(game.ShowsTextWith("Zoë")) << "a question has a popup of its own";
    game.TapText("OK");
    game.UntilPopup("StandardBackendNotification");
    EXPECT_TRUE(game.ShowsTextWith("Zoë"));
    game.TapText("No");
    game.Until("all to be read", [&] { return Unread().empty(); });
    game.Until("the free cards", [&] { return oak->Count() == 5; });

    Tell({{DailyBooster, {}}});
    game.UntilShown("NewsBanner");  // The player is busy by now.
    // The banner is covered the moment it has appeared. It therefore stays unread on the server
    // and has to come back when the window is closed.
    game.TapText("Trophies");
    game.UntilGone("NewsBanner");
    game.Tap("AchievementWindow/CloseButton");
    EXPECT_EQ(Unread().size(), 1U) << "nobody can have read it";
    game.UntilShown("NewsBanner");
    game.Until("this to be read, too", [&] { return Unread().empty(); });

    // Three of a kind don't fit into one banner: Ida and Ole share the first, Uwe follows. Asking
    // for Ida's absence makes sure that it is really a new banner.
    Tell({{FriendshipEnded, {{"users", JsonList{"Ida"}}}},
          {FriendshipEnded, {{"users", JsonList{"Ole"}}}},
          {FriendshipEnded, {{"users", JsonList{"Uwe"}}}}});
    game.Until("two of them", [&] { return game.ShowsTextWith("Ida") && game.ShowsTextWith("Ole"); });
    game.Until("the third", [&] { return game.ShowsTextWith("Uwe") && !game.ShowsTextWith("Ida"); });
    game.Until("all to be read", [&] { return Unread().empty(); });
}

TEST_F(NewsListTest, TellsTogetherWhoHasGrownUpMeanwhile) {
    game.Start();
    ChangePlayer(game.Server, [](JsonObject& player) {
        for (auto& animal : DevServer::List(DevServer::Object(player, "park"), "animals")) {
            // Animals without this field are left as they are. A time of 0 lies in the past, so
            // the others are grown up at the next start.
            if (animal.as_object().contains("adult_time")) animal.as_object()["adult_time"] = 0;
        }
    });
    // Nothing is sent with Tell here: the game has to find out about the grown animals when it
    // loads the park again.
    game.Service<IGameRestarter>().RestartGame();
    game.Start();
    game.UntilShown("NewsListNotification/PopupButton");
    // Both names have to be in the same entry, not in one entry each.
    const std::string line = game.Read("NewsEntry/Text");
    for (const char* name : {"Babies no more: ", "Giraffe", "Zebra"}) {
        EXPECT_NE(line.find(name), std::string::npos) << name << " in " << line;
    }
}

// Who hired several people on one day sees them leave on one day.
TEST_F(NewsListTest, LeadsToThePlacesOfAllWhoHaveLeft) {
    game.Start();
    LetStaffLeave();
    game.UntilShown("NewsListNotification/PopupButton");
    // Since more than one place is empty, the button leads to the window with all of them.
    game.TapText("All staff");
    game.UntilShown("EmployeeWindow");
}

TEST_F(NewsListTest, WhatWasIgnoredComesAgainLaterEachTime) {
    game.Start();
    game.Wait(40);  // Later ones come in a banner.
    LetStaffLeave();
    game.UntilShown("TeaserBanner");
    EXPECT_EQ(game.Read("TeaserBanner/TitleLabel"), "A place for staff is free (2x)");
    game.UntilGone("TeaserBanner");
    // A small drag in each minute shows that somebody is still there; otherwise the news would
    // wait, as in WaitsForWhoeverHasLeftTheGameOpen.
    const auto playFor = [&](int minutes) {
        for (int minute = 0; minute < minutes; ++minute) {
            game.DragAt({600, 400}, {40, 0});  // Nobody is tapped.
            game.Sleep(60);
        }
    };
    playFor(5);
    game.UntilShown("TeaserBanner");
    game.UntilGone("TeaserBanner");
    // The pause grows each time: five minutes were enough for the second banner, but not for the
    // third, which takes up to 15 more.
    playFor(5);
    game.Wait(5);
    EXPECT_FALSE(game.Shows("TeaserBanner"));
    playFor(15);
    game.UntilShown("TeaserBanner");
}

TEST_F(NewsListTest, WaitsForWhoeverHasLeftTheGameOpen) {
    game.Start();
    game.Wait(40);
    // Five minutes without a touch: the player counts as gone. The two messages then stay unread
    // for 40 seconds, until a single tap brings them in a list.
    game.Sleep(300);
    for (const char* name : {"Lena", "Tom"}) Tell({{NotificationType::FriendInvitationAccepted, {{"username", name}}}});
    game.Wait(40);
    EXPECT_EQ(Unread().size(), 2U) << "nobody was there";
    game.TapAt({600, 400});
    game.UntilShown("NewsListNotification/PopupButton");
}

TEST_F(NewsListTest, WaitsForWhatIsWorkedOutAtTheStart) {
    game.Start();
    for (const char* name : {"Lena", "Tom", "Ida"}) {
        Tell({{NotificationType::FriendInvitationAccepted, {{"username", name}}}});
        // The three arrive 0.8 seconds apart, each with a refresh of its own, and still have to
        // end up in one list that holds the first and the last.
        game.Wait(0.8);
    }
    game.UntilShown("NewsListNotification/PopupButton");
    EXPECT_TRUE(game.ShowsTextWith("Lena") && game.ShowsTextWith("Ida"));
}

TEST_F(NewsListTest, WaitsForWhoeverGoesStraightIntoAWindow) {
    game.Start();
    game.TapText("Tasks");
    game.UntilShown("AdvisorWindow");
    Tell({{NotificationType::FriendInvitationAccepted, {{"username", "Lena"}}},
          {NotificationType::FriendInvitationAccepted, {{"username", "Tom"}}}});
    // Time spent in a window must not count against the player: 40 seconds after the start they
    // still get the list on closing it, not the banner of somebody who plays.
    game.Wait(40);
    game.Tap("AdvisorWindow/CloseButton");
    game.UntilShown("NewsListNotification/PopupButton");
}

TEST_F(NewsListTest, ComesBeforeALetterToWhoHasJustCome) {
    Engine::Object sender;
    game.Start();
    Tell({{NotificationType::FriendInvitationAccepted, {{"username", "Lena"}}},
          {NotificationType::FriendInvitationAccepted, {{"username", "Tom"}}}});
    game.Service<IMessageBus>().Publish(InvitingBanner(&sender, {.Title = "letter"}, [] {}));
    const auto isTold = [&] { return game.Shows("NewsListNotification"); };
    // Waits for whichever comes first and only then checks which it was. Waiting for the news
    // alone would also pass if the letter had come before.
    game.Until("news", [&] { return isTold() || game.ShowsText("letter"); });
    EXPECT_TRUE(isTold());
}

TEST_F(NewsListTest, FollowsTheFirstBabiesAndBeginsWithTheOthers) {
    game.Start();
    const auto bred = [](int card, bool success) {
        return std::pair(NotificationType::BreedingFinished,
                         JsonObject{{"success", success}, {"breeding_card", card}, {"granted_card_count", 1}});
    };
    // Four successes and two failures. Two babies are welcomed in popups, the other two share a
    // line in the list, and the failures get a line of their own. The calf appears in both places
    // because card 102 succeeds twice.
    Tell({bred(101, false), bred(103, true), bred(103, false), bred(102, true), bred(102, true), bred(101, true)});
    for (const char* baby : {"Elephant calf", "Lion cub"}) {
        game.Expect("BreedingFinishedNotification/Welcome", "Welcome, " + std::string(baby) + "!");
        game.Tap("BreedingFinishedNotification/PopupButton");
    }
    game.UntilShown("NewsListNotification/PopupButton");
    EXPECT_EQ(game.Read("NewsEntry/Headline"), "News from the nursery") << "without a number: each is named";
    EXPECT_EQ(game.Read("NewsEntry/Text"), "Just born: Zebra foal and Elephant calf!");
    EXPECT_TRUE(game.ShowsTextWith("No baby this time: Lion and Zebra."));
    game.TapText("OK");
    game.Until("all to be read", [&] { return Unread().empty(); });
    // The player has been there for a while now, so a single further birth comes as a banner and
    // not as a popup.
    game.Wait(30);
    Tell({bred(102, true)});
    game.UntilShown("TeaserBanner");  // Of those the player knows some.
}

TEST_F(NewsListTest, TellsOfABirthFirst) {
    game.Start();
    game.Wait(40);
    // The birth is second in the list and must still be told first; the condition below stops at
    // whichever appears, so a banner in front of it fails the test.
    Tell(
        {{NotificationType::FriendInvitationAccepted, {{"username", "Lena"}}},
         {NotificationType::BreedingFinished, {{"success", true}, {"breeding_card", 101}, {"granted_card_count", 1}}}});
    const auto isTold = [&] { return game.Shows("BreedingFinishedNotification"); };
    game.Until("news", [&] { return game.Shows("NewsBanner") || isTold(); });
    EXPECT_TRUE(isTold());
}

TEST_F(NewsListTest, WhoHasReadABannerAndGoesOnIsToldOnce) {
    game.Start();
    game.Wait(40);
    Tell({{NotificationType::FriendInvitationAccepted, {{"username", "Lena"}}}});
    game.UntilShown("NewsBanner");
    // Three seconds are enough to have read the banner. Opening a window afterwards must not bring
    // it back, unlike in TellsTogetherWhatCameTogether, where it was covered at once.
    game.Wait(3);
    game.TapText("Tasks");
    game.Until("it to be read", [&] { return Unread().empty(); });
}

}  // namespace
