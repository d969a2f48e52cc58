/*
 * Plays through the friends window as a player would, by taps, keys and typed text, and checks
 * what becomes visible and what reaches the back end. A new player is asked for a name as soon as
 * the window opens, so most tests call OpenFriends and then Introduce. Ties between players are
 * made directly in the server's world, and the client learns of them through a refresh, a restart
 * or a notification. Faults delay, refuse or replace the answers to named calls and are set before
 * the step that sends them. The card tests build on the same fixture and compare the client's
 * count with the back end's.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "backend/IUserManager.h"
#include "cards/CardMessages.h"
#include "cards/ICardManager.h"
#include "core/SimTickMessage.h"
#include "devserver/Players.h"
#include "devserver/World.h"
#include "devserver/calls/Cards.h"
#include "devserver/calls/Notifications.h"
#include "devserver/friends/Friends.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Label.h"
#include "park/model/IInstanceManager.h"
#include "social/friends/FriendMessages.h"
#include "social/friends/FriendsService.h"
#include "social/friends/FriendsWindow.h"
#include "social/friends/IFriendsManager.h"
#include "tasks/Task.h"
#include "tests/BackEnd.h"
#include "tests/Game.h"
#include "ui/popups/StandardPopup.h"

namespace Verantis::Pavilo {
namespace {

using DevServer::FaultKind;

class FriendsWindowTest : public testing::Test {
protected:
    FriendsWindowTest() { game.Start(); }

    void OpenFriends() {
        game.TapText("Friends");
        game.UntilShown("FriendsWindow");
    }
    // The window must be open already, as that is what brings up the question. The name must be
    // free, too: one that belongs to a neighbour leads to another question instead of the
    // confirmation.
    void Introduce(const std::string& name) {
        game.UntilShown("ChangeUserNameNotification");
        game.Type("ChangeUserNameNotification/Input", name);
        game.TapText("Continue");
        Confirm("From now on everybody knows you as " + name);
    }
    // The last wait matters when two confirmations follow each other: without it, the next step
    // could meet the popup that is just closing.
    void Confirm(const std::string& text, const std::string& button = "OK") {
        game.Until(text, [&] { return game.ShowsTextWith(text); });
        game.TapText(button);
        game.Until("the end of it", [&] { return !game.ShowsTextWith(text); });
    }
    // Ties the two in the server's world without any invitation, so the client knows nothing of it
    // yet. The last of Players() is the one who is playing, and the other must be somebody the
    // world already has.
    void Befriend(const std::string& name) {
        game.Server.Visit([&](DevServer::World& world) {
            DevServer::Befriend(world, world.Players().back(), DevServer::PlayerCalled(world, name));
        });
    }
    void Notify(NotificationType type, const std::string& params) {
        TellPlayer(game.Server, type, boost::json::parse(params).as_object());
        game.Service<IMessageBus>().Publish(SimTickMessage(&sender));
    }

    Game game;
    Engine::Object sender;
};

TEST_F(FriendsWindowTest, AStarShowsEachMorningThatFriendsCanBeHelped) {
    Befriend("Lena");
    game.Restart();
    game.Service<IUserManager>().User()->UsernameValidated = true;  // Nobody asks for it.
    // The star has to come without the window being opened. Opening it once takes the star away,
    // and a day later, after a restart, it is back.
    game.UntilShown("UnreadMessageViewModel/StarIcon");
    OpenFriends();
    game.Tap("FriendsWindow/CloseButton");
    game.UntilGone("FriendsWindow");
    EXPECT_FALSE(game.Shows("UnreadMessageViewModel/StarIcon"));
    game.Server.AdvanceTime(SecondsOfDay);
    game.Restart();
    game.UntilShown("UnreadMessageViewModel/StarIcon");
}

// Mia is new, and alone at her desk.
TEST_F(FriendsWindowTest, ANewPlayerFindsAFriendWritesANoteAndPaysAVisit) {
    game.Server.AddFault({.Kind = FaultKind::Delay, .Call = "friends.getFriends"});
    // Both answers are held back so that the window is seen before they arrive. Otherwise the
    // buttons might be usable already when they are checked.
    game.Server.AddFault({.Kind = FaultKind::Delay, .Call = "friends.getMessages"});
    OpenFriends();
    EXPECT_FALSE(game.Get<Engine::Button>("HandleAllFriends").Usable());  // Who needs help isn't known yet.
    EXPECT_FALSE(game.Get<Engine::Button>("DeleteMessagesButton").Usable());
    Introduce("Mia");
    game.TapText("Invite a friend");
    game.TapText("Show suggestions");
    game.UntilShown("FriendSuggestionsNotification");
    const std::string suggested = game.Read("FriendSuggestionViewModel/FriendName");
    game.TapText("Invite");
    EXPECT_TRUE(game.ShowsText("Invited"));
    EXPECT_TRUE(game.ShowsText("Invite")) << "others";
    game.TapText("Close");
    // The invited player takes a place in the list before there is any answer, with the date of
    // the invitation.
    game.Expect("FriendViewModel/Name", suggested);
    EXPECT_TRUE(game.ShowsTextWith("Invited on"));

    // The neighbour answers in the course of the server's time, so an hour is skipped instead of
    // waited for.
    game.Server.AdvanceTime(SecondsOfHour);
    game.Tap("FriendsWindow/CloseButton");
    game.UntilGone("FriendsWindow");
    const std::string answer = suggested + " is your friend now";
    game.Until(answer, [&] {
        if (!game.ShowsTextWith(answer)) game.ClosePopup();  // Others may have asked first.
        return game.ShowsTextWith(answer);
    });
    Confirm(answer);
    OpenFriends();
    while (game.ClosePopup()) game.Wait(1);  // Others ask there again.
    game.Tap("FriendViewModel/Taken");
    game.Expect("Details/Title", suggested);
    // There is nothing to save until the text differs from the stored note.
    EXPECT_FALSE(game.Get<Engine::Button>("SaveNoteButton").Usable());
    game.Type("Note", "Likes <b>");
    game.Tap("SaveNoteButton");
    game.Type("Note", "Likes <b>cake");  // What comes of the first half doesn't disturb who is typing.
    game.Wait(3);
    game.Tap("SaveNoteButton");
    // The button goes off again when the back end has the longer text. That the answer to the
    // first save didn't overwrite it is seen further down, where the whole note is read back.
    game.Until("the note", [&] { return !game.Get<Engine::Button>("SaveNoteButton").Usable(); });

    game.Tap("FriendViewModel/Star");
    game.Expect("StarLog/FriendName", suggested + "'s zoo");
    game.Tap("FriendViewModel/Taken");
    // The tag is part of what was typed and must come back as it was, not as formatting.
    game.Expect("Details/Note", "Likes <b>cake");
    // The shop was opened from the friend's details, so closing it must lead back to the friends
    // and not to the park.
    game.Tap("Details/GiftButton");
    game.UntilShown("GiftShopWindow");
    game.Tap("GiftShopWindow/CloseButton");
    game.UntilShown("FriendsWindow");
    game.Tap("FriendViewModel/Taken");

    game.Tap("VisitButton");
    game.UntilShown("FriendParkUi");
    EXPECT_FALSE(game.Service<IInstanceManager>().IsOwn());
    game.UntilGone("LoadingScreen");
    game.Tap("LeaveButton");
    game.UntilShown("FriendsWindow");
    game.Tap("FriendViewModel/Star");
    game.TapText("Visit");  // From there, too.
    game.UntilShown("FriendParkUi");
}

TEST_F(FriendsWindowTest, TheTaskToInviteSomebodyLeadsToAFreePlace) {
    OpenFriends();
    Introduce("Mia");
    game.Tap("FriendsWindow/CloseButton");
    game.UntilGone("FriendsWindow");
    game.Server.Visit([](DevServer::World& world) {
        // Eight friends fill the first page, so the free place is on the second. The task's action
        // must turn to that page, or there would be no "Invite a friend" to tap below.
        constexpr size_t OfFirstPage = 8;
        for (size_t number = 0; number < OfFirstPage; ++number) {
            DevServer::Befriend(world, world.Players().back(),
                                DevServer::Whole(DevServer::Neighbours(world).at(number).at("id")));
        }
    });
    // FindAction returns a function, and the second pair of brackets calls it.
    game.Service<ITaskFactory>().CreateTask("friendinvite:1", 0, 0)->FindAction()();
    game.TapText("Invite a friend");
    game.Until("ways to find one", [&] { return game.ShowsText("Show suggestions"); });
}

TEST_F(FriendsWindowTest, WhoeverHasNoNameStaysOutside) {
    // Both ways of declining to give a name must close the window as well, not just the question
    // in front of it.
    const std::function<void()> refusals[] = {[&] { game.Tap("ChangeUserNameNotification/CloseButton"); },
                                              [&] { game.Press(Engine::Key::Escape); }};
    for (const auto& refuse : refusals) {
        OpenFriends();
        game.UntilShown("ChangeUserNameNotification");
        refuse();
        game.UntilGone("FriendsWindow");
    }
    OpenFriends();
    game.UntilShown("ChangeUserNameNotification");
    // The text of a server exception is shown to the player as it is, and the question for the
    // name returns afterwards.
    game.Server.AddFault({.Kind = FaultKind::Exception, .Call = "user.changeUserName", .Message = "Not now."});
    game.Type("ChangeUserNameNotification/Input", "Mia");
    game.TapText("Continue");
    Confirm("Not now.");
    game.UntilShown("ChangeUserNameNotification");
    game.Type("ChangeUserNameNotification/Input", "Lena");  // She lives next door.
    game.TapText("Continue");
    game.Until("another question", [&] { return game.ShowsTextWith("Somebody else already goes by it."); });
    EXPECT_EQ(game.Read("ChangeUserNameNotification/Input"), "Lena") << "it may need one letter more";
    game.Type("ChangeUserNameNotification/Input", "Mia");
    game.Press(Engine::Key::Return);
    Confirm("From now on everybody knows you as Mia");
    EXPECT_TRUE(game.Get<Engine::Toggle>("FriendFeatureCheckbox").Value());
    // The box changes as it is tapped, before the back end has agreed. After the refusal it must
    // be back at its old value, which was on.
    game.Server.AddFault({.Kind = FaultKind::Refuse, .Call = "user.changeFriendFeatureEnabled"});
    game.Tap("FriendFeatureCheckbox");
    Confirm("This could not be changed.");
    EXPECT_TRUE(game.Get<Engine::Toggle>("FriendFeatureCheckbox").Value());
}

TEST_F(FriendsWindowTest, WhoeverWasAskedForAMomentAgoIsListed) {
    OpenFriends();
    Introduce("Mia");
    game.Tap("FriendsWindow/CloseButton");
    game.UntilGone("FriendsWindow");
    Befriend("Lena");
    // Notifications come back empty here, so news of Lena can't be what brings her into the list.
    game.Server.AddFault({.Kind = FaultKind::Change, .Call = "user.getNotifications", .Times = -1, .Message = "[]"});
    game.Wait(2.1);
    // The first refusal meets the refresh below. The window opens 0.2 s later, within the two
    // seconds in which the list isn't asked for again, and Lena must appear even so, and despite a
    // second refusal.
    game.Server.AddFault({.Kind = FaultKind::Refuse, .Call = "friends.getFriends", .Times = 2});
    game.Service<IFriendsManager>().RefreshFriends();
    game.Wait(0.2);
    OpenFriends();
    game.Expect("FriendViewModel/Name", "Lena");
}

TEST_F(FriendsWindowTest, WhoeverIsKnownIsListedAtOnce) {
    Befriend("Lena");
    game.Wait(2.1);
    game.Service<IFriendsManager>().RefreshFriends();
    game.Until("the answer", [&] { return game.Service<IFriendsManager>().IsFriend("Lena"); });
    // With an answer 30 s away, the check right after opening can only pass if the window fills
    // itself from the list the manager already holds.
    game.Server.AddFault({.Kind = FaultKind::Delay, .Call = "friends.getFriends", .Times = -1, .Seconds = 30});
    OpenFriends();
    EXPECT_TRUE(game.ShowsText("Lena"));
}

TEST_F(FriendsWindowTest, WhoStandsInTheListIsNoNews) {
    Befriend("Lena");
    game.Service<IMessageBus>().Publish(SimTickMessage(&sender));
    game.TapAt({600, 400});  // News wait for a rest.
    game.Wait(0.5);
    OpenFriends();
    Introduce("Mia");
    game.Expect("FriendViewModel/Name", "Lena");
    game.Tap("FriendsWindow/CloseButton");
    // Long enough for news that was merely held back to come out. Seeing Lena in the list must
    // have settled it.
    game.Wait(40);
    EXPECT_FALSE(game.ShowsTextWith("is your friend now"));
}

TEST_F(FriendsWindowTest, WhatWasDeclinedWhileThePlayerTakesItBackIsGone) {
    OpenFriends();
    Introduce("Mia");
    game.Service<IFriendsManager>().ValidateInvite("Lena");
    Confirm("Lena has your invitation.", "Close");
    game.UntilShown("FriendViewModel/InvitedDate");
    // Lena declines behind the client's back, so the entry on screen is out of date when it is
    // tapped. The tie is dereferenced without a check; it exists because the invitation has been
    // confirmed above.
    game.Server.Visit([](DevServer::World& world) {
        const int64_t lena = DevServer::PlayerCalled(world, "Lena");
        DevServer::DeclineInvitation(world, lena,
                                     DevServer::Whole(*DevServer::FindTie(world, lena, world.Players().back()), "id"));
    });
    game.Tap("FriendViewModel/RemoveButton");
    game.TapText("Yes");
    // The back end has nothing left to remove and says so. The list must follow the back end all
    // the same, so the entry goes in spite of the error.
    Confirm("That did not work.");
    game.UntilGone("FriendViewModel/InvitedDate");
}

TEST_F(FriendsWindowTest, OnlyWhoIsInvitedIsTicked) {
    OpenFriends();
    Introduce("Mia");
    std::string last;
    // Connected before the suggestions are asked for, or their answer would be missed. The list
    // must not be empty, as its last name is used at the end.
    game.Service<FriendsService>().getFriendSuggestions.OnComplete.Connect(
        &sender, [&](const auto& answer) { last = answer.Data.back().Name; });
    game.TapText("Invite a friend");
    game.TapText("Show suggestions");
    game.Server.AddFault({.Kind = FaultKind::Delay, .Call = "friends.createInviteByUsername"});
    // The second tap comes while the first invitation is still waiting for its answer, and each
    // must tick its own row.
    for (int each = 0; each < 2; ++each) game.TapText("Invite");
    game.Wait(2);
    // The invitation can fail at three points: the name is not checked, the invitation is not
    // created, or the check succeeds but its state is no permission. None of them may add a tick,
    // so the count stays at the two from above.
    for (const DevServer::Fault& fault :
         {DevServer::Fault{.Kind = FaultKind::Refuse, .Call = "friends.validateInvite"},
          {.Kind = FaultKind::Refuse, .Call = "friends.createInviteByUsername"},
          {.Kind = FaultKind::Change, .Call = "friends.validateInvite", .Message = R"({"state": 6})"}}) {
        game.Server.AddFault(fault);
        game.TapText("Invite");
        game.UntilShown("StandardNotification");
        game.Tap("StandardNotification/PopupButton");
        game.UntilShown("FriendSuggestionsNotification");
        // The search also finds labels that are switched off, so the text alone would count rows
        // in which "Invited" isn't visible.
        const auto isTick = [](const auto* label) {
            return label->Text() == "Invited" && label->Host().ActiveInHierarchy();
        };
        EXPECT_EQ(std::ranges::count_if(game.Find("Suggestions")->GetAllBelow<Engine::Label>(), isTick), 2);
    }
    game.TapText("Close");
    game.UntilGone("FriendSuggestionsNotification");
    // The suggestions are closed by now, so an invitation by name has to be confirmed in a popup
    // and not by a tick in a row.
    game.Service<IFriendsManager>().ValidateInvite(last);
    game.Until("the confirmation", [&] { return game.ShowsTextWith(last + " has your invitation"); });
}

TEST_F(FriendsWindowTest, FullPagesAreFollowedByRoomForMore) {
    OpenFriends();
    Introduce("Mia");
    struct Case {
        int Friends;
        size_t Places;  // On all pages that have views.
    };
    // A page has eight places, and one is kept free for the next friend. Seven friends and the
    // free place fill one page, eight need a ninth place and so a second page. A thousand would
    // need 126 pages, but views are built for two.
    for (const Case& each : {Case{0, 8}, Case{7, 8}, Case{8, 16}, Case{1000, 16}}) {
        SCOPED_TRACE(each.Friends);
        std::vector<FriendPointer> friends;
        for (int id = 1; id <= each.Friends; ++id) {
            friends.push_back(std::make_shared<IFriend>(
                IFriend{.Id = id, .State = FriendState::Accepted, .Name = "Friend " + std::to_string(id)}));
        }
        // The message goes straight to the window's side of the bus, so no back end has to know a
        // thousand friends.
        game.Service<IMessageBus>().Publish(FriendsChangedMessage(&sender, friends, each.Friends, 0));
        game.Step(2);
        EXPECT_EQ(game.Shows("FriendViewModel/Taken"), each.Friends > 0);
        EXPECT_EQ(game.Get<FriendsWindow>("FriendsWindow").Host().GetAllBelow<FriendViewModel>().size(), each.Places);
    }
    EXPECT_FALSE(game.Get<Engine::Button>("HandleAllFriends").Usable());
}

// Nothing of a player is left for the next one at this device.
TEST_F(FriendsWindowTest, TheNextPlayerFindsNobodysFriendsAndNotes) {
    OpenFriends();
    Introduce("Mia");
    Befriend("Lena");
    game.Service<IMessageBus>().Publish(SimTickMessage(&sender));
    game.Until("the note", [&] { return game.ShowsText("Lena is your friend now."); });
    game.Wait(2.1);
    game.Service<IFriendsManager>().RefreshFriends();
    game.Expect("FriendViewModel/Name", "Lena");
    game.Tap("FriendViewModel/Taken");
    // Neither this note nor the message below is saved or sent. They exist in the input fields
    // alone, which is where the next player might come across them.
    game.Type("Note", "Owes me a llama");
    game.Tap("Details/WriteButton");
    game.Type("WriteContent", "Where is my llama?");
    game.StartAsSomebodyElse();
    EXPECT_FALSE(game.Shows("FriendsWindow"));
    OpenFriends();
    // Checked before the new player has a name and before answers have had time to arrive: an old
    // list must not even flash up.
    EXPECT_FALSE(game.ShowsText("Lena"));
    Introduce("Ben");
    game.Wait(3);
    EXPECT_FALSE(game.Shows("FriendViewModel/Taken"));
    EXPECT_FALSE(game.Shows("Details"));
    // The details are hidden, hence the argument that lets the search include inactive objects.
    // Hidden is not enough, since they could still hold on to the former friend.
    EXPECT_EQ(game.Get<FriendsWindow>("FriendsWindow").Host().GetBelow<FriendDetails>(true)->Friend(), nullptr);
    EXPECT_FALSE(game.ShowsTextWith("llama"));
    game.TapText("Write");
    EXPECT_EQ(game.Read("WriteContent"), "");
}

TEST_F(FriendsWindowTest, AnUnansweredInvitationCallsOnceAndAwaitsThePlayer) {
    Notify(NotificationType::FriendInvitation, R"({"id": 7, "username": "Ida", "user_level": 12})");
    game.Until("the invitation", [&] { return game.ShowsTextWith("Ida"); });
    game.Restart();
    game.Until("a number at the button", [&] { return game.Shows("UnreadMessageViewModel/CounterLabel"); });
    // After the restart the invitation is merely counted at the button. A minute without a popup
    // shows that it doesn't call a second time by itself.
    game.Wait(60);
    EXPECT_FALSE(game.ShowsTextWith("Ida"));
    OpenFriends();
    Introduce("Mia");
    game.Until("the invitation", [&] { return game.ShowsTextWith("Ida"); });
    game.Press(Engine::Key::Escape);  // That's no answer.
    game.UntilGone("StandardBackendNotification");
    game.Tap("FriendsWindow/CloseButton");
    // Escape has closed the popup without accepting or declining, so the invitation is still open
    // and is put again when the window is.
    OpenFriends();
    game.Until("the invitation", [&] { return game.ShowsTextWith("Ida"); });
}

TEST_F(FriendsWindowTest, WhoHasNoRoomForAFriendIsAskedAgainWhenSomebodyHasLeft) {
    OpenFriends();
    Introduce("Mia");
    // Both answers are replaced, so neither the invitation 7 nor the friend 1 has to exist at the
    // back end. The first says that accepting failed for want of room, the second that removing
    // worked.
    for (const auto& [call, answer] :
         {std::pair("friends.acceptInvite", R"({"success": false, "reason": 6})"), {"friends.removeFriend", "true"}}) {
        game.Server.AddFault({.Kind = FaultKind::Change, .Call = call, .Message = answer});
    }
    Notify(NotificationType::FriendInvitation, R"({"id": 7, "username": "Ida", "user_level": 12})");
    Confirm("Ida", "Yes");
    Confirm("You have no room for another friend");
    // Losing a friend makes room, and that alone must bring the question back, without a new
    // notification.
    game.Service<IFriendsManager>().RemoveFriend(1);
    game.Until("the question", [&] { return game.ShowsTextWith("Ida"); });
}

// --- Cards

class FriendCardTest : public FriendsWindowTest {
protected:
    int CountOf(int card) { return game.Service<ICardManager>().GetCard(card)->Count(); }
    // Reads the player's record at the server and not the client's copy. A card that was never
    // owned has no entry in the library and counts as 0.
    int CountAtTheBackEnd(int card) {
        DevServer::JsonObject player = ReadPlayer(game.Server);
        DevServer::JsonList& library = DevServer::List(DevServer::Object(player, "cards"), "library");
        const DevServer::JsonObject* holding = DevServer::Find(library, "id", card);
        return holding ? static_cast<int>(DevServer::Whole(*holding, "count")) : 0;
    }
    // Whatever becomes of the report, the popup can be closed, and the card comes once.
    void ExpectOneEachTime(int card, NotificationType type, const std::function<void()>& choose) {
        // Grows by one with each fault, so after five rounds the card must have come five times. A
        // card given twice would leave both counts above the expected number.
        int expected = CountOf(card);
        for (const FaultKind fault :
             {FaultKind::None, FaultKind::Twice, FaultKind::Cut, FaultKind::Refuse, FaultKind::Lose}) {
            SCOPED_TRACE(Engine::EnumName(fault));
            if (fault != FaultKind::None) {
                // Three times, so that a repeated report can fail as well. The faults are cleared
                // after the choice, and the tick that follows gives the client occasion to catch
                // up.
                game.Server.AddFault({.Kind = fault, .Call = "user.setNotificationFetched", .Times = 3});
            }
            Notify(type, R"({"cards": [501, 502, 503]})");
            choose();
            game.Server.ClearFaults();
            game.Service<IMessageBus>().Publish(SimTickMessage(&sender));
            ++expected;
            // Both sides are compared, since a lost answer can leave the client and the back end
            // with different numbers.
            game.Until("the card", [&] { return CountOf(card) == expected && CountAtTheBackEnd(card) == expected; });
        }
    }
};

TEST_F(FriendCardTest, WhicheverIsTurnedOverIsThePlayersOnce) {
    ExpectOneEachTime(501, NotificationType::FriendCardSelection, [&] {
        game.UntilPopup("FriendCardSelectNotification");
        EXPECT_FALSE(game.Shows("PopupButton"));
        game.Tap("FriendCardSelectNotification/Card");
        // The second tap must not turn over another card or take the first one twice.
        game.Tap("FriendCardSelectNotification/Card");
        game.Until("the card's name", [&] { return game.ShowsTextWith("This one is yours: "); });
        game.Tap("PopupButton");
        game.UntilGone("FriendCardSelectNotification");
    });
}

// Whoever has missed its banner looks for it among the stars.
TEST_F(FriendCardTest, AwaitsThePlayerInTheFriendsWindow) {
    game.Wait(35);  // In the first half minute it is a popup.
    for (int card = 0; card < 2; ++card) {
        // Two notifications of the same kind wait side by side. They share one banner, but are
        // counted separately and shown one after the other in the window.
        Notify(NotificationType::FriendCardSelection, R"({"cards": [501, 502, 503]})");
    }
    game.UntilShown("TeaserBanner");
    game.UntilGone("TeaserBanner");
    for (int second = 0; second < 40; ++second) {
        game.Wait(1);
        ASSERT_FALSE(game.Shows("TeaserBanner")) << "One calls for both.";
    }
    game.Expect("UnreadMessageViewModel/CounterLabel", "2");
    OpenFriends();
    Introduce("Mia");
    for (int card = 0; card < 2; ++card) {
        game.UntilShown("FriendCardSelectNotification");
        game.Press(Engine::Key::Escape);
        game.UntilGone("FriendCardSelectNotification");
    }
}

TEST_F(FriendCardTest, IsNotCountedForTheNextPlayer) {
    const auto bringOne = [this] {
        game.Wait(35);  // In the first half minute it is a popup.
        Notify(NotificationType::FriendCardSelection, R"({"cards": [501, 502, 503]})");
        game.UntilShown("TeaserBanner");
        game.Expect("UnreadMessageViewModel/CounterLabel", "1");
    };
    bringOne();
    game.StartAsSomebodyElse();
    EXPECT_FALSE(game.Shows("UnreadMessageViewModel/CounterLabel"));
    // The counter must read 1 again. If the first player's card were still counted, it would be 2.
    bringOne();
}

TEST_F(FriendCardTest, ComesInTheWindowAlsoWhenItsBannerWasAboutToAppear) {
    OpenFriends();
    Introduce("Mia");
    game.Tap("FriendsWindow/CloseButton");
    game.Wait(35);  // In the first half minute it is a popup.
    Notify(NotificationType::FriendCardSelection, R"({"cards": [501, 502, 503]})");
    // The banner exists but isn't visible yet. Opening the window in this gap must neither lose
    // the card nor leave it waiting for a banner that no longer comes.
    game.Until("the banner that is about to appear", [&] { return game.Find("TeaserBanner") != nullptr; });
    EXPECT_FALSE(game.Shows("TeaserBanner"));
    OpenFriends();
    game.UntilShown("FriendCardSelectNotification");
}

TEST_F(FriendCardTest, EveryThirdStarBringsOneAtOnce) {
    const auto turnOver = [this] {
        game.UntilShown("FriendCardSelectNotification");
        game.Wait(1);
        game.Tap("FriendCardSelectNotification/Card");
        game.Tap("FriendCardSelectNotification/PopupButton");
        game.UntilGone("FriendCardSelectNotification");
    };
    Befriend("Lena");
    // In 8.5 there are two full threes, at 3 and at 6, so two choices are waiting. The third comes
    // after the friends have been helped, with the step to 9.
    ChangePlayer(game.Server, [](DevServer::JsonObject& player) { player["stars"] = 8.5; });
    OpenFriends();
    Introduce("Mia");
    game.Until("the note", [&] { return game.ShowsText("Lena is your friend now."); });
    turnOver();
    game.UntilShown("FriendCardSelectNotification");
    game.Press(Engine::Key::Escape);  // By mistake.
    game.UntilGone("FriendCardSelectNotification");
    // Closing the choice by Escape has not used it up. It is offered again when the window is
    // opened the next time.
    game.Tap("FriendsWindow/CloseButton");
    OpenFriends();
    turnOver();
    game.Tap("HandleAllFriends");
    game.TapText("Yes");
    Confirm("in perfect order");
    turnOver();
}

TEST_F(FriendCardTest, ThePlayerChoosesOneOfSeveral) {
    ExpectOneEachTime(501, NotificationType::LevelCardSelection, [&] {
        game.UntilPopup("FriendGiftNotification");
        game.Tap("FriendGiftNotification/Title");
        // Asks for the cards to be read again just after the choice, while the popup may still be
        // open. The new card must not be counted twice for that.
        game.Service<IMessageBus>().Publish(UserCardsUpdateRequired(&sender));
        game.UntilGone("FriendGiftNotification");
    });
    Notify(NotificationType::LevelCardSelection, R"({"cards": [501]})");
    game.UntilPopup("FriendGiftNotification");
    // A card has to be chosen here, so Escape leaves the popup open, and the steps below still
    // find it.
    game.Press(Engine::Key::Escape);
    game.Wait(1);
    // A long press shows the tooltip and chooses nothing. The short tap after it makes the choice.
    game.Hold("FriendGiftNotification/Title", 1);
    EXPECT_TRUE(game.Shows("ToolTipBubble/Header")) << "It only tells of the card.";
    game.Tap("FriendGiftNotification/Title");
    game.TapText("Place");
    game.UntilShown("ConfirmButton");
}

TEST_F(FriendCardTest, TheChosenCardComesBeforeOtherPraise) {
    Notify(NotificationType::LevelCardSelection, R"({"cards": [501]})");
    game.UntilPopup("FriendGiftNotification");
    game.Service<IMessageBus>().Publish(Popup(&sender, {.Title = "Well done!", .IsPraise = true}));
    // The late answer leaves a gap of a second between the choice and the card's own popup, in
    // which the waiting praise could push ahead.
    game.Server.AddFault({.Kind = FaultKind::Delay, .Call = "user.setNotificationFetched", .Seconds = 1});
    game.Tap("FriendGiftNotification/Title");
    game.UntilShown("StandardNotification");
    // Both popups may go by the same name, so the button "Place" has to tell that it is the
    // card's.
    EXPECT_TRUE(game.ShowsText("Place"));
}

TEST_F(FriendCardTest, PresentsAreThereWhenTheBackKeyClosesTheirPopup) {
    const int before = CountOf(501);
    const auto give = [&](NotificationType type, const char* parameters, const char* popup) {
        // The back end owns the present before the player is told. The client has to fetch its
        // count and must not add the card itself.
        game.Server.Visit([](DevServer::World& world) { DevServer::AddCards(world, world.Players().back(), 501, 1); });
        Notify(type, parameters);
        game.UntilShown(popup);
        game.Press(Engine::Key::Escape);
        game.UntilGone(popup);
    };
    give(NotificationType::FriendGifts, R"({"card": [501], "user": ["Ida"]})", "FriendGiftReceivedNotification");
    game.Until("the card", [&] { return CountOf(501) == before + 1; });
    game.Restart();  // Later ones come in a banner.
    give(NotificationType::FriendGift, R"({"cardId": 501, "username": "Ida", "amount": 1})",
         "StandardBackendNotification");
    game.Until("another one", [&] { return CountOf(501) == before + 2; });
}

TEST_F(FriendCardTest, PresentsTellWhomTheyAreFrom) {
    // Cards and givers are two lists that belong together by position: 501 is from Ida and 502
    // from the other one, whose tag must be shown as text.
    Notify(NotificationType::FriendGifts, R"({"card": [501, 502], "user": ["Ida", "<b>Ole"]})");
    game.UntilShown("FriendGiftReceivedNotification");
    EXPECT_TRUE(game.ShowsText("Ida"));
    EXPECT_TRUE(game.ShowsText("<b>Ole"));
    game.TapText("OK");
    game.UntilGone("FriendGiftReceivedNotification");
}

}  // namespace
}  // namespace Verantis::Pavilo
