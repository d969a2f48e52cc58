/*
 * Plays the mail between friends in a running game with a development server behind it, from the
 * list of letters through reading and answering to blocking a sender. Letters are put straight
 * into the server's world, so the client learns of them when it opens the mail, asks for the
 * unread count or starts anew. Faults that are queued for a named call delay, refuse, drop or
 * change the server's answer, which is how the tests get an answer to arrive at an awkward moment.
 * Much of it is about a half-written letter, which has to outlive late answers, closed windows and
 * restarts, but not a change of player.
 */
#include <gmock/gmock.h>

#include "backend/IUserManager.h"
#include "backend/UserService.h"
#include "devserver/Life.h"
#include "devserver/Players.h"
#include "devserver/friends/Friends.h"
#include "devserver/friends/Mail.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Input.h"
#include "engine/widgets/TextInput.h"
#include "social/friends/FriendMail.h"
#include "social/friends/FriendMessages.h"
#include "social/friends/FriendsService.h"
#include "social/friends/IFriendsManager.h"
#include "tests/BackEnd.h"
#include "tests/Game.h"
#include "ui/OpenView.h"
#include "ui/popups/IBackendNotificationManager.h"
#include "ui/popups/Popups.h"

namespace Verantis::Pavilo {
namespace {

using DevServer::FaultKind;

class FriendMailTest : public testing::Test {
protected:
    // Start has to come first, since the player is then taken from the back of the server's list.
    // The name counts as validated because the friends window would otherwise be covered by the
    // question for a name, which two of the tests bring back on purpose.
    FriendMailTest() {
        game.Start();
        game.Server.Visit([this](DevServer::World& world) { player = world.Players().back(); });
        game.Service<IUserManager>().User()->UsernameValidated = true;
    }
    // Writes into the server's world and tells the client nothing. A test that needs the client to
    // notice has to make it ask afterwards.
    void Receive(const std::string& title, const std::string& text = "Hello!") {
        game.Server.Visit([&](DevServer::World& world) {
            DevServer::Send(world, DevServer::PlayerCalled(world, "Lena"), {player}, {title, text, world.Now()});
        });
    }
    // Waits for the list of letters, so it suits a window that opens on the list. Where a begun
    // letter is expected to come back, the tests call OpenView themselves.
    void OpenMail() {
        OpenView(game.Service<IMessageBus>(), "FriendsWindow");
        game.UntilShown("Letters");
    }
    // Taps the title itself, so the letter must be on the page of the list that is showing.
    void Open(const std::string& title) {
        game.TapText(title);
        game.UntilShown("ReadMessage");
    }
    void Write(const std::string& name, const std::string& title, const std::string& text) {
        game.Type("WriteRecipient", name);
        game.Type("WriteSubject", title);
        game.Type("WriteContent", text);
    }
    // Serves three kinds of popup and waits until none of them is left, so that the next tap
    // reaches the window below. The text may be a part of what is shown.
    void Confirm(const std::string& text) {
        game.Until(text, [&] { return game.ShowsTextWith(text); });
        game.TapText("OK");
        game.UntilGone("StandardNotification");
        game.UntilGone("StandardBackendNotification");
        game.UntilGone("NewsListNotification");
    }
    // Waits for the banner to go as well. Otherwise a second call soon afterwards could be
    // satisfied by the banner of the letter before.
    void ExpectSent() {
        game.Until("the note", [&] { return game.ShowsText("Your letter has been sent."); });
        game.UntilGone("BannerNotification");
    }
    // Counts over the whole list that the server keeps, so a test compares with what it expects in
    // total.
    size_t Received(const std::string& call) { return std::ranges::count(game.Server.Received(), call); }

    Game game;
    int64_t player = 0;
    Engine::Object sender;
};

TEST_F(FriendMailTest, LettersAreReadAnsweredAndDeleted) {
    // Tags, a line break and Arabic script are in here because title and text have to appear
    // exactly as they were written, not as markup.
    Receive("<b>First", "[red]Is\nthis a letter?</b> شكرا");
    // These make five letters, and a page holds four: the oldest one lands on the second page, and
    // the pager disappears below once one letter is deleted.
    for (const char* title : {"Second", "Third", "Fourth", "Fifth"}) Receive(title);
    game.Service<FriendsService>().getUnreadMessageCount();
    game.Expect("UnreadMessageViewModel/CounterLabel", "5");
    OpenMail();
    game.UntilShown("Pager");
    EXPECT_FALSE(game.ShowsText("<b>First"));
    game.Tap("Pager/NextButton");
    game.Until("the second page", [&] { return game.ShowsText("<b>First"); });
    Open("<b>First");
    game.Expect("ReadContent", "[red]Is\nthis a letter?</b> شكرا");
    game.Expect("ReadCorrespondent", "Lena");
    game.Tap("ReadMessage/Button");
    game.UntilGone("ReadMessage");
    game.Wait(1);
    Open("<b>First");  // The list is still at the second page.

    game.Tap("ReadAnswerButton");
    game.Expect("WriteRecipient", "Lena");
    game.Expect("WriteSubject", "Re: <b>First");
    // A letter without a subject is held back with a popup, and the page stays open so that the
    // subject can still be filled in.
    game.Type("WriteSubject", "");
    game.Tap("SendMessageButton");
    Confirm("The subject is missing");
    game.Type("WriteSubject", "Yes");
    game.Type("WriteContent", "It is.");
    game.Tap("SendMessageButton");
    ExpectSent();
    // After sending, the list shows the sent letters. This was the first of them, so deleting it
    // leaves the outbox empty.
    game.Expect("Messages/Title", "Letters from you");
    Open("Yes");
    EXPECT_FALSE(game.Shows("ReadAnswerButton"));  // It is her own.
    game.Expect("ReadCorrespondent", "Lena");
    game.Tap("ReadDeleteButton");
    game.UntilShown("Nothing");

    // Without the delay the answer might be there before the next line looks, and the gap between
    // the tap and the list would go untested.
    game.Server.AddFault({.Kind = FaultKind::Delay, .Call = "friends.getMessages"});
    game.Tap("InboxTab");
    EXPECT_FALSE(game.Shows("Nothing"));  // They are on their way.
    game.Expect("Messages/Title", "Letters for you");
    game.Until("the inbox", [&] { return game.ShowsText("Fifth"); });
    EXPECT_FALSE(game.Get<Engine::Button>("DeleteMessagesButton").Usable());
    // The first box belongs to the newest letter, which is why it is the fifth that disappears.
    game.Tap("DeleteBox");
    game.Expect("DeleteMessagesLabel", "1");
    game.Tap("DeleteMessagesButton");
    // Both halves are needed: a list that is empty while it loads would not show the fifth letter
    // either.
    game.Until("the rest", [&] { return !game.ShowsText("Fifth") && game.ShowsText("Second"); });
    game.Expect("DeleteMessagesLabel", "0");
    EXPECT_FALSE(game.Shows("Pager"));

    game.Wait(1);  // The others are counted first.
    Receive("Sixth");
    // The changed count makes the client fetch the list again. Three seconds leave room to tick a
    // box after one second, while that list is still under way; the tick has to survive its
    // arrival.
    game.Server.AddFault({.Kind = FaultKind::Delay, .Call = "friends.getMessages", .Seconds = 3});
    game.Service<FriendsService>().getUnreadMessageCount();
    game.Wait(1);
    game.Tap("DeleteBox");  // Before the new letter is there.
    game.Until("the new letter", [&] { return game.ShowsText("Sixth"); });
    game.Expect("DeleteMessagesLabel", "1");
}

// They lie behind the question for it.
TEST_F(FriendMailTest, LettersDoNotCallWhoHasRefusedAName) {
    game.Service<IUserManager>().User()->UsernameValidated = false;
    Receive("First");
    game.Service<FriendsService>().getUnreadMessageCount();
    game.Expect("UnreadMessageViewModel/CounterLabel", "1");
    OpenView(game.Service<IMessageBus>(), "FriendsWindow");
    game.UntilShown("ChangeUserNameNotification");
    // Closing the question without a name counts as refusing one. The counter then goes although
    // the letter is still unread.
    game.Tap("ChangeUserNameNotification/CloseButton");
    game.UntilGone("UnreadMessageViewModel/CounterLabel");
}

TEST_F(FriendMailTest, EachLetterIsToldOnce) {
    std::vector<std::string> told;
    // Collects the popups of Lena's letters across both restarts. The comparison at the end wants
    // exactly two entries in this order, so a letter that is told again after a restart would fail
    // it.
    game.Service<IMessageBus>().Subscribe<ShowPopupMessage>(&sender, [&](const ShowPopupMessage& popup) {
        if (popup.Config.Data->Title == "A letter from Lena") told.push_back(popup.Config.Data->Content);
    });
    Receive("For the afternoon");
    game.Service<FriendsService>().getUnreadMessageCount();
    game.Until("the letter", [&] { return game.ShowsText("For the afternoon"); });
    // Sent right before the restart, so that it is the new session that tells of it.
    Receive("For the morning");
    game.Restart();
    // The flag from the constructor does not last through a restart and is set again.
    game.Service<IUserManager>().User()->UsernameValidated = true;
    game.Until("the next letter", [&] { return game.ShowsText("For the morning"); });
    game.TapText("Have a look");
    game.UntilShown("ReadMessage");
    game.Restart();
    // That nothing is told twice can be seen only after the game has had time to do so.
    game.Wait(5);
    EXPECT_THAT(told, testing::ElementsAre("For the afternoon", "For the morning"));
}

// Whatever arrives meanwhile: the player has written for a while.
TEST_F(FriendMailTest, LateAnswersLeaveALetterAlone) {
    Receive("Old news");
    OpenMail();
    // The letter is asked for by the tap, but its text comes a second later, when the player is
    // already on the page for writing. It must not take that page away.
    game.Server.AddFault({.Kind = FaultKind::Delay, .Call = "friends.getMessage", .Seconds = 1});
    game.TapText("Old news");
    game.Tap("WriteButton");
    Write("Lena", "Dear Lena", "I wanted to tell you");
    auto& bus = game.Service<IMessageBus>();
    // First the request has to be at the server, then three seconds cover the delay of one.
    // Looking earlier would prove nothing about the late answer.
    game.Until("the old letter", [&] { return Received("friends.getMessage") == 1; });
    game.Wait(3);
    // News of a deleted letter that has nothing to do with the one being written.
    bus.Publish(FriendMessageDeletedMessage(&sender, {7}));
    game.Step(2);
    game.Expect("WriteContent", "I wanted to tell you");

    // After a refusal the text stays and the button can be used again, so the player can try once
    // more without typing anything anew.
    game.Server.AddFault({.Kind = FaultKind::Refuse, .Call = "friends.createMessage"});
    game.Tap("SendMessageButton");
    Confirm("could not be delivered");
    game.Expect("WriteContent", "I wanted to tell you");
    EXPECT_TRUE(game.Get<Engine::Button>("SendMessageButton").Usable());
    // One sending makes several attempts. Three drops use them up, so that it fails in the end,
    // and leave nothing behind for the last attempt of this test.
    game.Server.AddFault({.Kind = FaultKind::Drop, .Call = "friends.createMessage", .Times = 3});
    game.Tap("SendMessageButton");
    game.Tap("WriteMessage/Row/Button");  // They close the page too early.
    game.UntilGone("WriteMessage");
    // Gives the other letter an answer that counts as success. It is sent while the closed one is
    // still being tried, and its success must not be taken for that of the closed one, which comes
    // back after its own failure.
    game.Server.AddFault({.Kind = FaultKind::Change, .Call = "friends.createMultiMessage", .Message = "1"});
    game.Service<IFriendsManager>().SendMessage(std::vector{1}, "Dear all", "This one arrives");
    ExpectSent();
    Confirm("could not be delivered");
    game.Expect("WriteContent", "I wanted to tell you");
    game.Tap("SendMessageButton");
    ExpectSent();
}

TEST_F(FriendMailTest, ALetterWaitsWhileThePlayerLooksAtAFriend) {
    game.Server.Visit([this](DevServer::World& world) {
        for (const char* name : {"Lena", "Tom"}) {
            DevServer::Befriend(world, player, DevServer::PlayerCalled(world, name));
        }
        // Clears the news of the two friendships, which could otherwise lie over the window during
        // the taps.
        DevServer::List(world.GetPlayer(player).Change(), "notifications").clear();
    });
    OpenMail();
    game.Tap("WriteButton");
    // The name is misspelt on purpose. Choosing Lena in the list later corrects the recipient and
    // keeps the text.
    Write("Leni", "Dear Lena", "I wanted to tell you");
    game.Tap("FriendViewModel/Taken");
    game.Expect("Details/Title", "Lena");
    game.Tap("Details/Button");
    game.Expect("WriteContent", "I wanted to tell you");
    game.Tap("FriendViewModel/Taken");
    game.Tap("Details/WriteButton");
    game.Expect("WriteRecipient", "Lena");
    game.Expect("WriteContent", "I wanted to tell you");

    game.Tap("FriendsWindow/CloseButton");
    game.UntilGone("FriendsWindow");
    OpenView(game.Service<IMessageBus>(), "FriendsWindow");
    game.Expect("WriteContent", "I wanted to tell you");
    game.TapText("Tom");
    game.Tap("Details/WriteButton");
    game.Expect("WriteRecipient", "Tom");
    // Text begun for one friend is not carried over to another. It is set aside, and the page for
    // Tom starts empty.
    EXPECT_EQ(game.Get<Engine::TextInput>("WriteContent").Value(), "") << "that was for Lena";
    Write("Tom", "A letter", "that has to wait");
    game.Tap("FriendsWindow/CloseButton");
    game.UntilGone("FriendsWindow");
    Receive("Good news");
    game.Service<IFriendsManager>().CountUnreadMessages();
    game.TapText("Have a look");
    game.Tap("ReadAnswerButton");
    game.Type("WriteContent", "Congratulations!");
    game.Tap("SendMessageButton");
    ExpectSent();
    game.Tap("WriteButton");
    // Begun letters come back with the latest first. Two are waiting here: the one to Tom appears,
    // closing its page gives it up, then the one to Lena appears, and after that the page is
    // empty. The answer that was sent in between has disturbed neither.
    for (const char* begun : {"that has to wait", "I wanted to tell you"}) {
        game.Expect("WriteContent", begun);
        game.Tap("WriteMessage/Row/Button");
        game.Tap("WriteButton");
    }
    EXPECT_EQ(game.Get<Engine::TextInput>("WriteContent").Value(), "");
}

TEST_F(FriendMailTest, ALetterThatNobodyGetsComesBackAlsoWhileTheNextIsOnItsWay) {
    game.Server.Visit(
        [this](DevServer::World& world) { DevServer::Befriend(world, player, DevServer::PlayerCalled(world, "Tom")); });
    OpenMail();
    // Both letters are delayed, so the answer to the first arrives while the second is still on
    // its way. What comes back must be the text for nobody, not the one for Tom.
    game.Server.AddFault({.Kind = FaultKind::Delay, .Call = "friends.createMessage", .Times = 2, .Seconds = 2});
    game.Tap("WriteButton");
    Write("Nobody at all", "The first", "for nobody");
    game.Tap("SendMessageButton");
    game.Tap("WriteMessage/Row/Button");
    game.Tap("WriteButton");
    Write("Tom", "The second", "for Tom");
    game.Tap("SendMessageButton");
    Confirm("Nobody here goes by that name");
    game.Tap("WriteButton");
    game.Expect("WriteContent", "for nobody");
}

TEST_F(FriendMailTest, SeveralFriendsGetOneLetter) {
    game.Server.Visit([this](DevServer::World& world) {
        for (const char* name : {"Tom", "Lena", "Mateo"}) {
            DevServer::Befriend(world, player, DevServer::PlayerCalled(world, name));
        }
    });
    OpenMail();
    game.Until("the note", [&] { return game.ShowsTextWith("is your friend now"); });
    game.Tap("BlockedTab");  // The list of friends has the same names.
    game.Tap("WriteButton");
    game.Tap("SeveralButton");
    game.TapText("Lena");
    game.TapText("Tom");
    // A fresh list of friends arrives in the middle of choosing. The two names must stay chosen,
    // which the progress shows.
    game.Service<IFriendsManager>().RefreshBuddies();
    game.Wait(1);
    game.Expect("SelectionProgress", "Friends: 2 / 10");
    game.Tap("ConfirmButton");
    game.Expect("WriteRecipient", "Lena, Tom");
    // The recipients are chosen friends now, so the field shows their names but takes no typing.
    // After sending it takes a name again.
    EXPECT_FALSE(game.Get<Engine::TextInput>("WriteRecipient").Usable());
    game.Type("WriteSubject", "A party");
    game.Type("WriteContent", "Will you come?");

    // Waits for the window and not for the list, since the window opens on the page for writing
    // while a letter is begun.
    const auto beginAnew = [this] {
        game.Restart();
        game.Service<IUserManager>().User()->UsernameValidated = true;
        OpenView(game.Service<IMessageBus>(), "FriendsWindow");
        game.UntilShown("FriendsWindow");
    };
    beginAnew();  // The session has ended before it was sent.
    game.Expect("WriteRecipient", "Lena, Tom");
    game.Expect("WriteContent", "Will you come?");
    game.Tap("SendMessageButton");
    ExpectSent();
    game.Until("it in the outbox", [&] { return game.ShowsText("Lena, Tom"); });
    game.Tap("WriteButton");
    EXPECT_TRUE(game.Get<Engine::TextInput>("WriteRecipient").Usable());
    // Once the letter is sent, a restart must not bring it back: the window opens on the list.
    beginAnew();
    EXPECT_TRUE(game.Shows("Messages/Overview"));
}

// The popup would take the rest of the sentence, and the next Return would say yes to it.
TEST_F(FriendMailTest, NewsWaitForTheEndOfASentence) {
    OpenMail();
    game.Tap("WriteButton");
    game.Server.Visit(
        [this](DevServer::World& world) { DevServer::Invite(world, DevServer::PlayerCalled(world, "Lena"), player); });
    // Has the client fetch the invitation before the writing begins, so that the popup is due
    // during the sentence.
    game.Service<UserService>().getNotifications();
    Write("Tom", "News", "I am still");
    game.Wait(3);
    // Goes into the input that is current, not one looked up by name, and adds to its text. Typing
    // again starts the pause anew: six seconds have passed after the next wait, but just three
    // since the last key, and the question still holds back.
    Engine::Need(Engine::Input::Current()).Type(" writing");
    game.Wait(3);
    EXPECT_FALSE(game.ShowsTextWith("would like to be your friend"));
    game.Until("the question", [&] { return game.ShowsTextWith("would like to be your friend"); });
    game.Expect("WriteContent", "I am still writing");
}

TEST_F(FriendMailTest, TheBannerOfALetterOpensIt) {
    game.Wait(35);  // In the first half minute it is a popup.
    // Leaves a selection of cards waiting whose popup is still owed after its banner has gone. It
    // has to hold back while a letter is open and follow when the letter is closed.
    TellPlayer(game.Server, NotificationType::FriendCardSelection, {{"cards", DevServer::JsonList{501, 502, 503}}});
    game.Service<IBackendNotificationManager>().RefreshNotifications();
    game.UntilShown("TeaserBanner");
    game.UntilGone("TeaserBanner");
    Receive("Good news", "We have a baby lion!");
    game.Service<IFriendsManager>().CountUnreadMessages();
    game.Until("the banner", [&] { return game.ShowsText("A letter from Lena"); });
    game.TapText("Have a look");
    game.UntilShown("ReadMessage");
    game.Expect("ReadContent", "We have a baby lion!");
    game.Wait(2);
    EXPECT_FALSE(game.Shows("FriendCardSelectNotification")) << "it would lie over the letter";
    game.Tap("ReadMessage/Button");
    game.UntilShown("FriendCardSelectNotification");
}

TEST_F(FriendMailTest, ALetterStaysClosedBelowTheQuestionForAName) {
    game.Service<IUserManager>().User()->UsernameValidated = false;
    Receive("Good news");
    game.Service<IFriendsManager>().CountUnreadMessages();
    game.Until("the banner", [&] { return game.ShowsText("A letter from Lena"); });
    game.TapText("Have a look");
    game.UntilShown("ChangeUserNameNotification");
    game.Wait(2);
    EXPECT_FALSE(game.Shows("ReadMessage"));
    // Giving a name, unlike closing the question, leads on to the letter that the player had
    // tapped.
    game.Type("ChangeUserNameNotification/Input", "Grace");
    game.Tap("ChangeUserNameNotification/PopupButton");
    game.UntilShown("ReadMessage");
}

// A back end may send all of them at once.
TEST_F(FriendMailTest, AThousandLettersOpenAtOnce) {
    OpenMail();
    // The server's own empty answer must be in first, or it could replace the thousand letters
    // published below.
    game.UntilShown("Nothing");
    const IFriendMessage letter{.Sender = "Lena", .Title = std::string(5000, 'x')};
    const std::vector<IFriendMessage> letters(1000, letter);
    game.Service<IMessageBus>().Publish(FriendMessagesChangedMessage(&sender, letters, MessageBoxType::Inbox, 0, 1000));
    game.Step(2);
    EXPECT_TRUE(game.ShowsText(letter.Title));
    // The list may build no more than a dozen entries for a thousand letters. With one for each
    // letter, titles of 5000 characters would make opening it slow.
    EXPECT_LE(game.Find("Letters")->GetAllBelow<FriendMessageViewModel>().size(), 12);
}

TEST_F(FriendMailTest, SomebodyElseFindsNothingOfIt) {
    Receive("A secret");
    OpenMail();
    game.Until("the letter", [&] { return game.ShowsText("A secret"); });
    game.Tap("WriteButton");
    Write("Lena", "Another secret", "Nobody may know");
    // Neither the list of letters nor the begun one may pass to the next player on the same
    // device.
    game.StartAsSomebodyElse();
    game.Service<IUserManager>().User()->UsernameValidated = true;
    OpenMail();
    game.UntilShown("Nothing");
    EXPECT_FALSE(game.ShowsText("A secret"));
    game.Tap("WriteButton");
    EXPECT_EQ(game.Get<Engine::TextInput>("WriteContent").Value(), "");
}

TEST_F(FriendMailTest, PlayersAreBlockedAndForgiven) {
    game.Server.Visit([this](DevServer::World& world) {
        DevServer::JsonList& ignored = DevServer::List(world.GetPlayer(player).Change(), "ignored");
        // Eight blocked players fill one page exactly, so there is no pager. The ninth, Lena, goes
        // alone to a second page, as the list begins with those blocked longest ago.
        for (int id = 11; id <= 18; ++id) ignored.push_back(DevServer::JsonObject{{"id", id}, {"created", id}});
    });
    OpenMail();
    game.Tap("BlockedTab");
    game.Until("the list", [&] { return game.ShowsText("Amara"); });
    EXPECT_FALSE(game.Shows("IgnoredUsers/Pager"));
    // The question comes for whatever name was typed. Whether there is such a player turns out
    // after OK.
    const auto block = [this](const std::string& name) {
        game.Type("BlockInput", name);
        game.Tap("BlockButton");
        game.Until("the question", [&] { return game.ShowsTextWith(name + " won't be able to write to you"); });
        game.TapText("OK");
    };
    block("Nobody");
    Confirm("Nobody here goes by that name");
    game.Server.AddFault({.Kind = DevServer::FaultKind::Refuse, .Call = "ignore.createIgnoreByUsername"});
    block("Lena");
    Confirm("That did not work.");
    block("Lena");
    game.UntilGone("StandardNotification");
    game.Tap("IgnoredUsers/NextButton");
    game.Until("the second page", [&] { return game.ShowsText("Lena") && !game.ShowsText("Amara"); });
    game.Tap("IgnoredUsers/RemoveButton");
    Confirm("Lena will be able to write to you");
    // Removing the one entry of the second page must lead back to the first instead of leaving an
    // empty page.
    game.Until("the first page", [&] { return game.ShowsText("Amara"); });
    EXPECT_FALSE(game.Shows("IgnoredUsers/Pager"));
}

}  // namespace
}  // namespace Verantis::Pavilo
