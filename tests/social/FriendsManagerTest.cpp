/*
 * Drives a started game against a development back end and checks what its friends code asks for,
 * publishes and shows. Tests call the manager or the service directly, or put an answer into a
 * service call with SetResult, and then wait for popups, bus messages or counted calls. News takes
 * another path: it is left for the player at the server, and a tick is published before the test
 * waits for its text. Popups are closed before the next case begins, so that none is mistaken for
 * its successor.
 */
#include <gmock/gmock.h>

#include "core/SimTickMessage.h"
#include "devserver/World.h"
#include "devserver/calls/Notifications.h"
#include "social/friends/FriendMessages.h"
#include "social/friends/FriendsService.h"
#include "social/friends/IFriendsManager.h"
#include "tests/BackEnd.h"
#include "tests/Game.h"

namespace Verantis::Pavilo {
namespace {

using DevServer::FaultKind;
using testing::ElementsAre;

class FriendsManagerTest : public testing::Test {
protected:
    FriendsManagerTest() { game.Start(); }

    // The vector is static, one for each Message type, so the handler can fill it without a
    // capture and the returned reference stays valid while messages keep arriving. Clearing it
    // drops what an earlier test in the same process has left there.
    template <class Message>
    std::vector<Message>& Heard() {
        static std::vector<Message> heard;
        heard.clear();
        game.Service<IMessageBus>().Subscribe<Message>(&listener,
                                                       [](const Message& message) { heard.push_back(message); });
        return heard;
    }
    // Counts exact matches of the whole call name. The start of the game makes calls as well, so a
    // test that expects further ones compares with a count taken beforehand.
    size_t Received(const std::string& call) {
        const std::vector<std::string> all = game.Server.Received();
        return std::ranges::count(all, call);
    }

    Game game;
    Engine::Object listener;
    // Members are set up in the order of their declaration, so both references come from a
    // constructed game, but one that the constructor's body has not started yet.
    IFriendsManager& friends = game.Service<IFriendsManager>();
    FriendsService& service = game.Service<FriendsService>();
};

TEST(FriendRecords, AStarShowsWhoHasEarnedWhichHalf) {
    struct Case {
        int Done, Open;
        bool Collected;
        const char* Icon;
    };
    // JobsDone alone doesn't decide: nine done with one open gives 04, while ten done with two
    // open gives 03, the same as nothing done at all. With nine and one, the collected flag by
    // itself turns 04 into 01.
    for (const Case& each : {Case{0, 0, false, "freundschaftsstern03"}, Case{3, 0, true, "freundschaftsstern02"},
                             Case{9, 1, false, "freundschaftsstern04"}, Case{9, 1, true, "freundschaftsstern01"},
                             Case{10, 2, false, "freundschaftsstern03"}}) {
        EXPECT_EQ(
            (VOFriend{.JobsDone = each.Done, .JobsOpen = each.Open, .FriendCollectedStar = each.Collected}.StarIcon()),
            each.Icon);
    }
}

TEST_F(FriendsManagerTest, TheListIsAskedForOnceInTwoSeconds) {
    game.Wait(2.1);  // The start of the game has asked, too.
    const size_t before = Received("friends.getFriends");
    // Two calls at once and one 1.5 s later make a single request. The surplus calls are dropped,
    // not postponed, since the count is still before + 1 after 2.5 s. Nor do they prolong the
    // pause, since the next call goes out then.
    friends.RefreshFriends();
    friends.RefreshFriends();
    game.Wait(1.5);
    friends.RefreshFriends();
    game.Wait(1);
    game.Until("one question", [&] { return Received("friends.getFriends") == before + 1; });
    friends.RefreshFriends();
    game.Until("another one", [&] { return Received("friends.getFriends") == before + 2; });
}

// --- Invitations

TEST_F(FriendsManagerTest, EveryAnswerToAnInvitationIsTold) {
    struct Case {
        ValidateInviteState State;
        const char* Text;
    };
    using enum ValidateInviteState;
    // The cast value 99 has to end in the same text as Unknown, so that a state without a text of
    // its own still gets an answer.
    for (const Case& each :
         {Case{Accepted, "You and Ida are friends already."}, Case{Invite, "You've already invited Ida."},
          Case{Blocked, "This player can't be invited."}, Case{Friendfeature, "doesn't want to be invited"},
          Case{Unknown, "Nobody here has that name."}, Case{static_cast<ValidateInviteState>(99), "Nobody here"}}) {
        SCOPED_TRACE(each.Text);
        service.validateInvite.SetResult({.Username = "Ida", .State = each.State});
        game.UntilShown("StandardNotification");
        EXPECT_TRUE(game.ShowsTextWith(each.Text));
        game.TapText("Back");
        game.UntilGone("StandardNotification");
        // After some answers the dialog for the name is open again once the notification has gone.
        // It has to be closed here, or it would still be there in the next round.
        if (!game.Shows("FriendInviteNotification")) continue;
        EXPECT_EQ(game.Read("InputField"), "Ida") << "the name may be misspelled";
        game.Tap("CloseButton");
    }
}

TEST_F(FriendsManagerTest, WhatThePlayerHasAskedForDoesNotFailInSilence) {
    const std::pair<const char*, std::function<void()>> requests[] = {
        {"friends.validateInvite", [&] { friends.ValidateInvite("Lena"); }},
        {"friends.createInviteByUsername", [&] { service.createInviteByUsername("Lena"); }},
        {"friends.getFriendSuggestions", [&] { service.getFriendSuggestions(); }},
        {"friends.acceptInvite", [&] { service.acceptInvite(7); }},
        {"friends.removeFriend", [&] { friends.RemoveFriend(7); }},
        {"friends.getMessage", [&] { friends.GetMessage(7); }},
        {"friends.updateNote", [&] { friends.UpdateNote(7, "?"); }}};
    for (const auto& [call, ask] : requests) {
        SCOPED_TRACE(call);
        // The fault names its call, so other traffic goes on undisturbed. It must be in place
        // before ask() sends the request.
        game.Server.AddFault({.Kind = FaultKind::Refuse, .Call = call});
        ask();
        game.UntilShown("StandardNotification");
        EXPECT_TRUE(game.ShowsTextWith("That did not work."));
        game.Tap("PopupButton");
        // Without this wait the next round could find the old popup and pass although its own
        // request failed in silence.
        game.UntilGone("StandardNotification");
    }
}

TEST_F(FriendsManagerTest, ANameOfBlanksNeverReachesTheBackEnd) {
    friends.ValidateInvite("  \t ");
    // Waiting for the notification gives the zero below its meaning: right after the call, a
    // request might merely not have arrived yet.
    game.UntilShown("StandardNotification");
    EXPECT_EQ(Received("friends.validateInvite"), 0);
}

// --- The star log

TEST_F(FriendsManagerTest, TheStarLogHasAnEntryForEachDay) {
    const DateTime now = DateTime::Universal();
    const auto daysAgo = [&](int days) { return now.AddSeconds(-days * SecondsOfDay); };
    const auto& heard = Heard<FriendStarLogEntriesChangedMessage>();
    // Reads the newest message, so lists from earlier rounds may stay in the vector. An empty log
    // has to be published too, or back() would have nothing to refer to in the first round.
    const auto jobs = [&](const std::vector<VOFriendStarLogEntry>& entries) {
        service.getFriendJobsLog.SetResult(entries);
        friends.GetFriendStarLogJobs({});
        std::vector<int> counts;
        for (const auto& entry : heard.back().Entries) counts.push_back(entry.JobsDone);
        return counts;
    };
    EXPECT_THAT(jobs({}), ElementsAre());
    // Entries from today and from three days ago make four days, newest first, with zeros for the
    // two days between them.
    EXPECT_THAT(jobs({{10, daysAgo(0), true}, {7, daysAgo(3), false}}), ElementsAre(10, 0, 0, 7));
    // A day that came with an entry is set to noon, whatever the time is now, and a filled-in day
    // to midnight.
    EXPECT_EQ(heard.back().Entries[0].Date.Hour(), 12);
    EXPECT_EQ(heard.back().Entries[1].Date.Hour(), 0);
    // A negative number of days lies ahead: tomorrow's entry is left out and the list begins with
    // today's 2.
    EXPECT_THAT(jobs({{1, daysAgo(-1)}, {2, daysAgo(0)}}), ElementsAre(2));
    EXPECT_THAT(jobs({{1, daysAgo(0)}, {2, DateTime()}}), ElementsAre(1)) << "without a date";
    // Filling each day since 1980 would take thousands of entries, so the list ends after 366.
    EXPECT_EQ(jobs({{1, DateTime(1980, 1, 1)}}).size(), 366);
}

// --- News

class FriendNewsTest : public FriendsManagerTest {
protected:
    // The text must hold a JSON object, not a list or a bare value. The notification has to be at
    // the server before the tick is published.
    void Notify(NotificationType type, const std::string& params) {
        TellPlayer(game.Server, type, boost::json::parse(params).as_object());
        game.Service<IMessageBus>().Publish(SimTickMessage(&listener));
    }
};

TEST_F(FriendNewsTest, TellWhatFriendsHaveDone) {
    using enum Verantis::Core::NotificationType;
    struct Case {
        NotificationType Type;
        const char* Params;
        const char* Text;
        const char* Button;
    };
    for (const Case& each : {
             // Names come from other players, so the tag in "<b>Ida" must show up as text. Counts
             // are added up whether they are numbers or strings: 1 + "0.5" + 1 makes 2½, and Ida,
             // who is in that list twice, is named once. A count of 0 leaves the stars out of the
             // sentence.
             Case{FriendInvitation, R"({"id": 7, "username": "<b>Ida", "user_level": 12})",
                  "b>Ida (level 12) would like", "No"},
             Case{FriendInvitationAccepted, R"({"username": "Ida"})", "Ida is your friend now", "OK"},
             Case{FriendInvitationDeclined, R"({"username": "Ida"})", "Ida has declined", "OK"},
             Case{FriendHelped, R"({"users": [{"count": 0.5, "username": "Ida"}]})",
                  "Ida has helped in your zoo and earned you half a friendship star!", "OK"},
             Case{FriendHelped, R"({"users": [{"count": 1, "username": "Ida"}, {"count": "0.5", "username": "Ole"},
                  {"count": 1, "username": "Ida"}]})",
                  "Ida and Ole have helped in your zoo and earned you 2½ friendship stars!", "OK"},
             Case{FriendHelped, R"({"users": [{"count": 0, "username": "Ida"}]})", "Ida has helped in your zoo.", "OK"},
             Case{FriendshipEnded, R"({"users": ["Ida", "Ole", "Uwe"]})", "Ida, Ole and Uwe have ended", "OK"},
             Case{FriendGift, R"({"cardId": 501, "username": "Ida", "amount": 3})", "Ida has sent you 3x", "OK"},
         }) {
        SCOPED_TRACE(each.Text);
        Notify(each.Type, each.Params);
        game.Until(each.Text, [&] { return game.ShowsTextWith(each.Text); });
        game.TapText(each.Button);
        game.Until("the end of it", [&] { return !game.ShowsTextWith(each.Text); });
    }
    // The first case alone taps "No", so exactly one refusal must arrive. It may still be on its
    // way when the loop ends.
    game.Until("the answer", [&] { return Received("friends.declineInvite") == 1; });
}

TEST_F(FriendNewsTest, AnimalsStandFreeInTheirPopups) {
    for (const auto& [card, hasGround] : std::map<int, bool>{{501, true}, {103, false}, {1104, false}}) {
        game.GoAway(100);  // Who has just come reads the news in popups.
        // The card's number is the one thing that differs between the rounds, so it decides
        // whether the ground is drawn.
        Notify(NotificationType::FriendGift,
               R"({"username": "Ida", "amount": 3, "cardId": )" + std::to_string(card) + "}");
        game.UntilShown("StandardBackendNotification");
        EXPECT_EQ(game.Shows("IconBackground"), hasGround) << card;
        game.TapText("OK");
        game.UntilGone("StandardBackendNotification");
    }
}

TEST_F(FriendNewsTest, WhoGaveAPresentIsToldHoweverTheGameEnds) {
    game.TapText("Friends");
    game.UntilShown("FriendsWindow");
    Notify(NotificationType::FriendGift, R"({"cardId": 501, "username": "Ida", "amount": 3})");
    // Two seconds give the popup a chance to appear wrongly over the window. The restart then
    // shows that a present which had to wait was not reported as seen.
    game.Wait(2);
    EXPECT_FALSE(game.ShowsTextWith("Ida has sent you")) << "It waits until the player is in the park.";
    game.Restart();
    game.UntilPopup("StandardBackendNotification");
    EXPECT_TRUE(game.ShowsTextWith("Ida has sent you"));
}

TEST_F(FriendNewsTest, WhatMakesNoSenseCostsNothingButItself) {
    using enum Verantis::Core::NotificationType;
    const size_t before = Received("user.setNotificationFetched");
    // The second of these has two cards but one giver, and the fourth lacks its fields. The four
    // that can't be shown are reported as fetched, so they don't come again, while the fifth is
    // still open: hence before + 4 and not + 5.
    Notify(FriendCardSelection, R"({"cards": [501]})");
    Notify(FriendGifts, R"({"card": [501, 502], "user": ["Ida"]})");
    Notify(LevelCardSelection, R"({"cards": [987654]})");
    Notify(FriendInvitation, R"({})");
    Notify(FriendInvitationAccepted, R"({"username": "Ida"})");
    game.Until("what makes sense", [&] { return game.ShowsTextWith("Ida is your friend now"); });
    game.Until("the others to be reported", [&] { return Received("user.setNotificationFetched") == before + 4; });
    game.TapText("OK");
    game.UntilGone("StandardBackendNotification");
}

}  // namespace
}  // namespace Verantis::Pavilo
