/*
 * Sends popups and banners over the message bus and checks which of them stands on the screen, in
 * which order they come, and whether they return. Shown gives the title on the screen, and
 * happened collects the callbacks of buttons and of closing. Most tests begin with a Wait that
 * sets how long the player has been in the game, then imitate touches, full hands, an open menu or
 * a window. Where a moment matters, the checks stand on both sides of it, so the seconds form
 * brackets and shouldn't be changed singly.
 */
#include <gmock/gmock.h>

#include "core/GamePausedMessage.h"
#include "core/Initializer.h"
#include "core/ParkSwitchedMessage.h"
#include "engine/base/Log.h"
#include "engine/widgets/Button.h"
#include "tests/ui/ScreenTest.h"
#include "ui/hud/LoadingScreenMessages.h"
#include "ui/popups/BackendNotification.h"
#include "ui/popups/BannerNotification.h"
#include "ui/popups/IBackendNotificationManager.h"
#include "ui/popups/NotificationButton.h"
#include "ui/popups/StandardNotification.h"
#include "ui/popups/StandardPopup.h"
#include "ui/windows/Navigate.h"

namespace Verantis::Core {
namespace {

using testing::ElementsAre;
using testing::IsSupersetOf;

class PopupTest : public ScreenTest {
protected:
    // Hides the function of the same name in the enclosing namespace, hence the qualified call
    // below. By default the popup is an answer to the player, which doesn't wait the way News
    // does.
    ShowPopupMessage Popup(const std::string& title, NotificationButtons buttons = {},
                           PopupPriority priority = PopupPriority::PriorityUserInteraction, bool isPraise = false) {
        const auto closes = [this, title](INotification&) { happened.push_back(title + " closes"); };
        // The list is dereferenced further down, so a missing one becomes an empty one first.
        if (!buttons) buttons.emplace();
        return Core::Popup(
            &services,
            {.Title = title, .Icon = "success", .OnClose = closes, .Priority = priority, .IsPraise = isPraise},
            *buttons);
    }
    // The priority of friends makes it news: it waits until the player rests, or comes as a
    // banner.
    ShowPopupMessage News(const std::string& title) { return Popup(title, {}, PopupPriority::PriorityFriends); }
    std::shared_ptr<NotificationButton> Button(const std::string& label) {
        return std::make_shared<NotificationButton>(
            label, [this, label](INotification&) { happened.push_back(label + " pressed"); });
    }
    // Closes the way the back key does, which runs no OnClose, so nothing is added to happened.
    // The tenth of a second lets the next popup take its place.
    void Close() {
        bus->Publish(CloseCurrentPopupMessage(&services));
        Wait(0.1);
    }
    // The title of the popup on the screen; empty: there is none.
    std::string Shown() {
        // The first active child with a TitleLabel wins. A view without such a label is passed
        // over, so an empty result means that no titled popup is there, not that the screen is
        // free.
        for (const Engine::SceneObject* popup : PopupManager::Instance()->Host().Children()) {
            const Engine::SceneObject* title = popup->Active() ? popup->FindBelow("TitleLabel") : nullptr;
            if (title) return title->Get<Engine::Label>()->Text();
        }
        return "";
    }

    std::vector<std::string> happened;
};

TEST_F(PopupTest, PressedButtonsActOnceAndCloseThePopup) {
    bus->Subscribe<PopupClosedMessage>(&services, [this](const auto&) { happened.push_back("closed"); });
    bus->Publish(Popup("Zoo", {{Button("Buy"), Button("Later")}}));
    Wait(0.5);
    // Collected before the first tap, because the later taps are to hit the very same buttons
    // while the popup fades out.
    auto buttons = Find("ButtonContainer")->GetAllBelow<Engine::Button>();
    ASSERT_EQ(buttons.size(), 2U);
    Tap(buttons[0]->Host());
    Tap(buttons[0]->Host());  // The popup is still fading out.
    Tap(buttons[1]->Host());
    // Three taps, one effect: the second tap on Buy and the one on Later arrive when the popup is
    // already closing. The closed message comes only after the animation.
    EXPECT_THAT(happened, ElementsAre("Buy pressed", "Zoo closes"));
    Wait(0.5);
    EXPECT_THAT(happened, ElementsAre("Buy pressed", "Zoo closes", "closed"));
    EXPECT_EQ(Shown(), "");
    EXPECT_FALSE(PopupManager::Instance()->IsOverlayShown());
}

TEST_F(PopupTest, EnterPressesTheMainButtonButRemovesNothing) {
    const auto press = [this] {
        application.GetInput().KeyDown(Engine::Key::Return);
        Wait(0.1);
        application.GetInput().KeyUp(Engine::Key::Return);
        Wait(1);
    };
    const auto remove = Button("Remove");
    // With this flag the first button would delete something, so the Return key must not press it.
    remove->Removes = true;
    bus->Publish(Popup("Zoo", {{Button("Buy"), Button("Later")}}));
    bus->Publish(Popup("Friend", {{remove, Button("Keep")}}));
    press();  // It was meant for the field that asked for the popup.
    EXPECT_TRUE(happened.empty());
    // The second press is taken by Buy and opens the way for "Friend". The third meets the button
    // that removes, so nothing happens and the popup stays.
    press();
    press();
    EXPECT_THAT(happened, ElementsAre("Buy pressed", "Zoo closes"));
    EXPECT_EQ(Shown(), "Friend");
}

TEST_F(PopupTest, AnInterruptedPopupComesBackUnlessItWasClosing) {
    ShowPopupMessage question = Popup("Quit?");
    // Even an error gives way to a popup with this flag, and returns when the question is closed.
    question.Interrupts = true;
    bus->Publish(Popup("Zoo", {{Button("Buy")}}, PopupPriority::PriorityError));
    Wait(0.5);
    bus->Publish(question);
    EXPECT_EQ(Shown(), "Quit?");
    Close();
    EXPECT_EQ(Shown(), "Zoo");
    Wait(0.5);
    Tap(Find("ButtonContainer")->GetBelow<Engine::Button>()->Host());
    // Now Zoo is already fading after its button was pressed. Interrupting it must not bring it
    // back, nor run its callbacks a second time.
    bus->Publish(question);
    EXPECT_EQ(Shown(), "Quit?");
    Close();
    EXPECT_EQ(Shown(), "");
    EXPECT_THAT(happened, ElementsAre("Buy pressed", "Zoo closes"));
}

TEST_F(PopupTest, ShowsTheMostImportantFirstAndRepeatedRequestsOnce) {
    Wait(3);  // In the game.
    bus->Publish(Popup("first"));
    ShowPopupMessage level = Popup("level", {}, PopupPriority::PriorityLevelup);
    level.Config.Data->IsPraise = true;
    bus->Publish(level);
    ShowPopupMessage gift = Popup("gift");
    // Both requests carry the same id, so the gift is shown once although it was published twice.
    gift.Id = 7;
    bus->Publish(gift);
    bus->Publish(gift);
    bus->Publish(Popup("error", {}, PopupPriority::PriorityError));
    ShowPopupMessage later = Popup("later", {}, PopupPriority::PriorityError);
    // Not due for five seconds, so it must neither be in the list of titles nor be reported by
    // HasNext.
    later.SetDelay(5);
    bus->Publish(later);

    Wait(1);  // What has brought the level could come before it.
    std::vector<std::string> titles;
    while (PopupManager::Instance()->HasOpenPopup()) {
        titles.push_back(Shown());
        Close();
    }
    // "first" was alone when it came and keeps its place. The others are sorted by importance, not
    // by arrival: the error was sent last and comes second.
    EXPECT_THAT(titles, ElementsAre("first", "error", "gift", "level"));
    EXPECT_TRUE(happened.empty()) << "the back key runs no close callback";
    EXPECT_FALSE(PopupManager::Instance()->HasNext());
    application.Time.SetTimeScale(0);  // Requests are due by real time.
    Wait(5);
    EXPECT_EQ(Shown(), "later");
}

TEST_F(PopupTest, TellsNothingThatThePlayerHasFoundOutMeanwhile) {
    bool isCollected = false;
    ShowPopupMessage prize = Popup("prize");
    // Asked when the popup's turn comes, not when it is sent: the flag is still false at Publish
    // and true by the time "first" is closed.
    prize.Config.Data->IsOver = [&] { return isCollected; };
    bus->Publish(Popup("first"));
    bus->Publish(prize);
    isCollected = true;
    Close();
    EXPECT_EQ(Shown(), "");
}

TEST_F(PopupTest, AnOpenOfferGoesWhenThePlayerHasDoneItAndTheReturnKeyIsNotForIt) {
    bool isDone = false;
    Wait(3);
    ShowPopupMessage offer =
        NoteBanner(&services, {.Title = "offer", .IsOver = [&] { return isDone; }, .NeedsHands = true});
    offer.Config.Buttons = {{Button("Do it")}};
    // The offer would stay for 15 seconds. The test takes five, so that it has gone at the end is
    // due to IsOver and not to its time running out.
    offer.Config.Data->ClosesAfter = 15;
    bus->Publish(offer);
    Wait(3);
    application.GetInput().KeyDown(Engine::Key::Return);
    Wait(1);
    EXPECT_EQ(Shown(), "offer");
    EXPECT_TRUE(happened.empty());
    isDone = true;
    Wait(1);
    EXPECT_EQ(Shown(), "");
}

TEST_F(PopupTest, WaitsUntilItFitsToWhereThePlayerIs) {
    bus->Publish(ParkSwitchedMessage(&services, false));
    // False above means a foreign park. This popup belongs to the player's own and waits, whereas
    // an error is shown anywhere.
    bus->Publish(Popup("home"));
    EXPECT_EQ(Shown(), "");
    bus->Publish(ShowErrorMessage(&services, "text"));
    EXPECT_EQ(Shown(), "general_error");
    Close();
    EXPECT_EQ(Shown(), "");
    bus->Publish(ParkSwitchedMessage(&services, true));
    Wait(0.1);
    EXPECT_EQ(Shown(), "home");
}

TEST_F(PopupTest, AnswersComeAtOnceAndBeforeNews) {
    // The answer is published from inside the button's callback, while the question is still open.
    // It has to come before the older news, and although the hands are full.
    const auto buy = std::make_shared<NotificationButton>(
        "Buy", [this](INotification&) { bus->Publish(Popup("not enough coins")); });
    bus->Publish(Popup("question", {{buy}}));
    bus->Publish(News("news"));
    PopupManager::Instance()->SetHandsAreFull(true);
    Wait(0.5);
    Tap(Find("ButtonContainer")->GetBelow<Engine::Button>()->Host());
    Wait(0.5);
    EXPECT_EQ(Shown(), "not enough coins");
}

TEST_F(PopupTest, PraisesAlsoWhoHoldsTheNextTree) {
    ShowPopupMessage task = Popup("task", {}, PopupPriority::PriorityTasks);
    task.Config.Data->IsPraise = true;
    PopupManager::Instance()->SetHandsAreFull(true);
    Wait(3);  // In the game.
    bus->Publish(task);
    Wait(1);
    EXPECT_EQ(Shown(), "task");
    // Praise for a task comes in spite of full hands, but as something that leaves the park
    // usable.
    EXPECT_FALSE(PopupManager::Instance()->CoversPark());
}

TEST_F(PopupTest, TellsWhoeverBuildsForLongWhatTheirZooHasFinished) {
    Wait(45);
    PopupManager::Instance()->SetHandsAreFull(true);
    // The birth has fireworks, the building below hasn't. The same priority leads to different
    // results: after 25 seconds neither letter nor birth has come to busy hands, yet the building,
    // sent last, is there 12 seconds later.
    const ShowPopupMessage birth = Popup("birth", {}, PopupPriority::PriorityBreeding);
    birth.Config.Data->ShowFireworks = true;
    for (const ShowPopupMessage& news : {News("letter"), birth}) bus->Publish(news);
    Wait(25);
    EXPECT_EQ(Shown(), "");
    bus->Publish(Popup("building", {}, PopupPriority::PriorityBreeding));
    Wait(12);
    EXPECT_EQ(Shown(), "building");
}

TEST_F(PopupTest, TellsEachThingOnceThatOneDeedHasBrought) {
    const std::vector prize{PopupDisplayData::Coins(400)};
    Wait(12);
    // A key press, one frame and NoteDeed make the deed that goal and level belong to.
    application.GetInput().KeyDown(Engine::Key::Space);
    application.Step(1.0 / 30);
    Engine::Input::NoteDeed();
    bus->Publish(PraiseBanner(&services, {.Title = "goal", .AdditionalData = prize}));
    // The goal is on its way but not yet to be seen when the level arrives, so the level may go
    // first.
    Wait(0.3);
    const ShowPopupMessage level = Popup("level", {}, PopupPriority::PriorityLevelup);
    level.Config.Data->IsPraise = true;
    bus->Publish(level);
    std::map<std::string, int> tenths;
    std::vector<std::string> shown;
    for (int tenth = 0; tenth < 120; ++tenth) {
        Wait(0.1);
        if (Shown().empty()) continue;
        if (shown.empty() || shown.back() != Shown()) shown.push_back(Shown());
        // Closes the level once it was seen for 20 tenths and leaves the goal alone, which makes
        // the count below measure how long the goal stays by itself: at least 2.8 seconds.
        if (++tenths[Shown()] > 20 && Shown() == "level") Close();
    }
    EXPECT_THAT(shown, ElementsAre("level", "goal"));
    EXPECT_GE(tenths["goal"], 28) << "There was time to read it.";
}

TEST_F(PopupTest, TellsOfABirthBeforeTheLevelThatItBrings) {
    Wait(12);
    const ShowPopupMessage level = Popup("level", {}, PopupPriority::PriorityLevelup);
    level.Config.Data->IsPraise = true;
    const ShowPopupMessage birth = News("birth");
    birth.Config.Data->ShowFireworks = true;
    bus->Publish(level);
    // The level has a lead of half a second and higher importance, and still has to wait for the
    // birth that has caused it.
    Wait(0.5);
    bus->Publish(birth);
    Wait(4);
    EXPECT_EQ(Shown(), "birth");
    Close();
    Wait(1);
    EXPECT_EQ(Shown(), "level");
}

TEST_F(PopupTest, ALevelIsFollowedByItsPresent) {
    Wait(12);
    std::vector<std::string> shown;
    const auto praise = [&](const char* title, PopupPriority priority) {
        const ShowPopupMessage message = Popup(title, {}, priority);
        message.Config.Data->IsPraise = true;
        bus->Publish(message);
    };
    praise("level", PopupPriority::PriorityLevelup);
    Wait(3);
    // Sent while the level is on the screen and before the present. The present must overtake it,
    // since it belongs to the level.
    praise("task", PopupPriority::PriorityTasks);
    Wait(1.5);
    praise("present", PopupPriority::PriorityLevelupCardselect);
    for (int popup = 0; popup < 3; ++popup) {
        Wait(2);
        shown.push_back(Shown());
        Close();
    }
    EXPECT_THAT(shown, ElementsAre("level", "present", "task"));
}

TEST_F(PopupTest, ABirthIsToldOnceHoweverMuchPraiseWaits) {
    Wait(45);  // In the game: a banner tells of it.
    const ShowPopupMessage birth = News("birth");
    birth.Config.Data->ShowFireworks = true;
    // The long text keeps the banner on the screen for a while, so the level arrives while it is
    // still being read.
    birth.Config.Data->Content = "A penguin that takes its time to say what it has to say.";
    const ShowPopupMessage level = Popup("level", {}, PopupPriority::PriorityLevelup);
    level.Config.Data->IsPraise = true;
    bus->Publish(birth);
    Wait(3);
    bus->Publish(level);
    std::vector<std::string> shown;
    for (int moment = 0; moment < 150; ++moment) {
        Wait(0.1);
        // Empty titles are recorded as well. The expected list thus also says that the level
        // follows the birth without a gap, and that no second birth comes after it in these 15
        // seconds.
        if (shown.empty() || shown.back() != Shown()) shown.push_back(Shown());
        if (Shown() == "level") Close();
    }
    EXPECT_THAT(shown, ElementsAre("birth", "level", ""));
}

TEST_F(PopupTest, BirthsThatHaveWaitedComeAfterPraiseButForWhoHasJustCome) {
    // The same wait decides differently: ten seconds after the start the birth goes first, later
    // the praise does. The second round adds its 45 seconds to those of the first.
    for (const auto& [secondsInGame, first, second] : {std::tuple(10, "birth", "task"), {45, "task", "birth"}}) {
        Wait(secondsInGame);
        PopupManager::Instance()->SetHandsAreFull(true);
        const ShowPopupMessage birth = News("birth");
        birth.Config.Data->ShowFireworks = true;
        bus->Publish(birth);
        // Five seconds lie between birth and praise, so they don't count as cause and effect.
        // Without this pause the order would be that of the next test.
        Wait(5);
        const ShowPopupMessage task = Popup("task", {}, PopupPriority::PriorityTasks);
        task.Config.Data->IsPraise = true;
        bus->Publish(task);
        PopupManager::Instance()->SetHandsAreFull(false);
        Wait(2);
        EXPECT_EQ(Shown(), first);
        Close();
        Wait(4);
        EXPECT_EQ(Shown(), second);
        Close();
    }
}

TEST_F(PopupTest, TellsOfABirthBeforeTheTaskThatItHasDoneHoweverLongThePlayerWasBusy) {
    Wait(45);
    PopupManager::Instance()->SetHandsAreFull(true);
    const ShowPopupMessage task = Popup("task", {}, PopupPriority::PriorityTasks);
    task.Config.Data->IsPraise = true;
    const ShowPopupMessage birth = News("birth");
    birth.Config.Data->ShowFireworks = true;
    bus->Publish(task);
    // Sent directly after the task, so the two belong together, and the birth goes first although
    // both then wait 15 seconds.
    bus->Publish(birth);
    Wait(15);
    application.GetInput().Press({5, 300});
    application.GetInput().Release({5, 300});
    PopupManager::Instance()->SetHandsAreFull(false);
    std::vector<std::string> shown;
    for (int second = 0; second < 15; ++second) {
        // Looks once a second and closes what it finds; each title is therefore listed again if
        // the popup returns.
        Wait(1);
        if (Shown().empty()) continue;
        shown.push_back(Shown());
        Close();
    }
    EXPECT_THAT(shown, ElementsAre("birth", "task"));
}

TEST_F(PopupTest, LatePraiseComesWhenAWindowClosesRatherThanBeforeTheNextTap) {
    Wait(3);  // In the game.
    PopupManager::Instance()->SetHandsAreFull(true);
    const ShowPopupMessage level = Popup("level", {}, PopupPriority::PriorityLevelup);
    level.Config.Data->IsPraise = true;
    bus->Publish(level);
    // The level is twelve seconds old when the hands are free again. It must not jump in front of
    // a player who has just tapped.
    Wait(12);
    application.GetInput().Press({5, 300});
    application.GetInput().Release({5, 300});
    PopupManager::Instance()->SetHandsAreFull(false);
    Wait(1);
    EXPECT_EQ(Shown(), "");
    // No window was ever open here: the message alone is the sign that the player has come to an
    // end with something, and the praise follows within 0.2 seconds.
    bus->Publish(WindowClosedMessage(&services, TypeId::Of<PopupManager>()));
    Wait(0.2);
    EXPECT_EQ(Shown(), "level");
}

TEST_F(PopupTest, TheRhythmOfSignsThatThePlayerTapsDecidesHowLongPraiseWaits) {
    Wait(3);  // In the game.
    // Three signs, each 1.6 seconds after the one before: 1.5 until the tap and 0.1 until the sign
    // is noted.
    for (int sign = 0; sign < 3; ++sign) {
        Wait(1.5);
        application.GetInput().Press({5, 300});
        application.GetInput().Release({5, 300});
        Wait(0.1);
        PopupManager::Instance()->NoteSign();
    }
    bus->Publish(Popup("level", {}, PopupPriority::PriorityLevelup, true));
    // One more beat of that rhythm. The level must let it pass and comes in the second after it.
    Wait(1.6);
    EXPECT_EQ(Shown(), "") << "The next sign was about to be tapped.";
    Wait(1);
    EXPECT_EQ(Shown(), "level");
}

TEST_F(PopupTest, TakesNoTapThatWasMeantForSomethingElse) {
    // Taps the first button the given time after the popup was sent.
    const auto pressSoon = [this](ShowPopupMessage popup, double seconds) {
        bus->Publish(popup);
        Wait(seconds);
        Tap(Find("ButtonContainer")->GetBelow<Engine::Button>()->Host());
    };
    Wait(3);  // In the game.
    pressSoon(Popup("praise", {{Button("OK")}}), 0.2);
    // The tap came after 0.2 seconds and this key follows at once; both are too early. After 0.8
    // seconds in all, the same button works.
    application.GetInput().KeyDown(Engine::Key::Return);
    Wait(0.1);
    EXPECT_TRUE(happened.empty()) << "The player was tapping the park, or planting trees by key.";
    Wait(0.5);
    Tap(Find("ButtonContainer")->GetBelow<Engine::Button>()->Host());
    EXPECT_THAT(happened, ElementsAre("OK pressed", "praise closes"));
    Wait(0.5);

    ShowPopupMessage brief = Popup("task");
    brief.Config.Data->IsPraise = true;
    // Stays for one second only. The shield outlasts it, so that a tap at its button 1.3 seconds
    // after the start doesn't go through to the park; a second later it has to be gone, or the
    // park would be blocked.
    brief.Config.Data->ClosesAfter = 1;
    bus->Publish(brief);
    Wait(1.3);
    EXPECT_TRUE(Shows("Shield")) << "The player was about to press its button.";
    Wait(1);
    EXPECT_FALSE(Shows("Shield"));
}

TEST_F(PopupTest, TakesNoTapOfARowThatGoesOn) {
    Wait(3);  // In the game.
    bus->Publish(Popup("level", {{Button("OK")}}));
    // Seven taps, 0.2 seconds apart, last 1.4 seconds. A single tap would count after 0.8, so each
    // tap of a row has to prolong the refusal. A pause of one second ends it.
    for (int tap = 0; tap < 7; ++tap) {
        Wait(0.2);
        Tap(Find("ButtonContainer")->GetBelow<Engine::Button>()->Host());
    }
    EXPECT_TRUE(happened.empty());
    Wait(1);
    Tap(Find("ButtonContainer")->GetBelow<Engine::Button>()->Host());
    EXPECT_THAT(happened, ElementsAre("OK pressed", "level closes"));
}

TEST_F(PopupTest, ATapThatWasMeantForABannerDoesNotArriveBelowIt) {
    Wait(3);  // In the game.
    bus->Publish(PraiseBanner(&services, {.Title = "task"}));
    Wait(1);
    // Remembered while the banner is there, because its board can't be asked for its place later.
    const Engine::Vector2 place = PlaceOf(*Find("Board"));
    for (int tenth = 0; tenth < 100 && !Shown().empty(); ++tenth) Wait(0.1);
    // The shield covers just the place where the banner was. Taps elsewhere go on reaching the
    // park, and after a second that place is free, too.
    EXPECT_EQ(application.GetInput().WidgetAt(place), Find("Shield"));
    EXPECT_NE(application.GetInput().WidgetAt({5, 300}), Find("Shield")) << "Beside it the player goes on.";
    Wait(1);
    EXPECT_FALSE(Shows("Shield"));
}

// What waits for the player isn't about to come: the effects in the park go on meanwhile.
TEST_F(PopupTest, NewsWaitUntilThePlayerRests) {
    Engine::Input& input = application.GetInput();
    bus->Publish(Popup("question", {{Button("Later")}}));
    Wait(0.5);
    Tap(Find("ButtonContainer")->GetBelow<Engine::Button>()->Host());
    bus->Publish(News("task"));
    // Six seconds would be rest enough, but another popup has only just been answered.
    Wait(6);
    EXPECT_EQ(Shown(), "") << "on the heels of another";
    EXPECT_FALSE(PopupManager::Instance()->HasNext());
    // Held down for five seconds: a finger on the screen is no rest, however long it doesn't move.
    input.Press({5, 300});
    Wait(5);
    EXPECT_EQ(Shown(), "") << "while the park is moved";
    input.Release({5, 300});
    Wait(1);
    // Scrolling starts the waiting anew. Nothing may come after 4.5 seconds, and after 5.5 the
    // news is there, so the limit lies in between.
    input.Scroll({5, 300}, 1);
    Wait(4.5);
    EXPECT_EQ(Shown(), "") << "between two taps";
    Wait(1);
    EXPECT_EQ(Shown(), "task");
}

TEST_F(PopupTest, WhoeverPlaysHearsOfNewsInABannerAndOpensThem) {
    ShowPopupMessage invitation = News("invitation");
    invitation.Config.Data->SomebodyWaits = true;
    // Without this the invitation would wait for the return to the player's own park, since the
    // message below puts them in a foreign one.
    invitation.Config.Data->ShowInForeignPark = true;
    bus->Publish(ParkSwitchedMessage(&services, false));
    bus->Publish(invitation);
    const auto playOn = [this](int taps, double pause = 1) {
        for (int tap = 0; tap < taps; ++tap) {
            application.GetInput().Press({5, 300});
            application.GetInput().Release({5, 300});
            Wait(pause);
        }
    };
    playOn(25);
    EXPECT_EQ(Shown(), "") << "Who has just arrived would get a popup.";
    // Time spent in a menu brings nothing, even after 25 seconds of play that had already gone by.
    PopupManager::Instance()->SetIsChoosing(true);
    playOn(10);
    EXPECT_EQ(Shown(), "") << "in a menu of the park";
    PopupManager::Instance()->SetIsChoosing(false);
    // Quick taps with 0.4 seconds between them, so the banner appears in the middle of a row, and
    // the tap that follows is taken for a part of it.
    for (int tap = 0; tap < 8 && Shown().empty(); ++tap) playOn(1, 0.4);
    EXPECT_EQ(Shown(), "invitation");
    Tap(Find("TeaserBanner")->GetBelow<Engine::Button>()->Host());
    EXPECT_FALSE(PopupManager::Instance()->CoversPark()) << "A quick row of taps is meant for the park.";
    Wait(1);
    Tap(Find("TeaserBanner")->GetBelow<Engine::Button>()->Host());
    Wait(0.1);
    // The title is the same before and after, since the banner opens into the popup of the same
    // news; that it covers the park is what tells them apart.
    EXPECT_EQ(Shown(), "invitation");
    EXPECT_TRUE(PopupManager::Instance()->CoversPark());
    EXPECT_TRUE(happened.empty());
}

TEST_F(PopupTest, ABannerTakesTheFirstTapOfSomebodyWhoRested) {
    Wait(40);
    const ShowPopupMessage invitation = News("invitation");
    invitation.Config.Data->NeedsHands = true;  // Its banner has made room for the tick before.
    bus->Publish(invitation);
    for (int tenth = 0; tenth < 100 && Shown().empty(); ++tenth) Wait(0.1);
    // As long as in ABannerTakesNoTapThatWasMeantForTheOneBefore, but nothing was there before and
    // nobody was tapping, so this tap counts.
    Wait(0.6);
    Tap(Find("TeaserBanner")->GetBelow<Engine::Button>()->Host());
    Wait(0.1);
    EXPECT_TRUE(PopupManager::Instance()->CoversPark());
}

TEST_F(PopupTest, ABannerTakesNoTapThatWasMeantForTheOneBefore) {
    Wait(3);  // In the game.
    bus->Publish(PraiseBanner(&services, {.Title = "first"}));
    Wait(3);
    ShowPopupMessage next = PraiseBanner(&services, {.Title = "next"});
    next.Config.Buttons = {{Button("Look")}};
    bus->Publish(next);
    Wait(1.5);
    // The first banner has stood for up to 4.5 seconds. The next one mustn't take its place under
    // the player's finger.
    EXPECT_EQ(Shown(), "first") << "Who has read it has to reach its button.";
    for (int tenth = 0; tenth < 100 && Shown() != "next"; ++tenth) Wait(0.1);
    const Engine::SceneObject& look = Need(Find("BannerNotification")->GetBelow<Engine::Button>()).Host();
    Wait(0.6);
    Tap(look);
    EXPECT_TRUE(happened.empty());
    // A refused tap has to end at some widget. If there were none, it would go through to the
    // park.
    EXPECT_TRUE(application.GetInput().WidgetAt(PlaceOf(look))) << "nor the park";
    Wait(0.5);
    Tap(look);
    EXPECT_THAT(happened, ElementsAre("Look pressed"));
}

TEST_F(PopupTest, WhatWaitsForAnAnswerComesAgainWhenItsBannerWasIgnored) {
    Wait(31);
    ShowPopupMessage invitation = News("invitation");
    // Only the invitation has an id, and only it comes a second time when nobody reacts to its
    // banner.
    invitation.Id = 1;
    bus->Publish(invitation);
    bus->Publish(News("offer"));
    std::vector<std::string> seen;
    for (int second = 0; second < 400; ++second) {
        Wait(1);
        // At seconds 99, 199, 299 and 399. Without these touches the player would count as gone,
        // and the news would wait.
        if (second % 100 == 99) {  // The player is still there.
            application.GetInput().Press({5, 300});
            application.GetInput().Release({5, 300});
        }
        if (!Shown().empty() && (seen.empty() || seen.back() != Shown())) seen.push_back(Shown());
    }
    EXPECT_THAT(seen, ElementsAre("invitation", "offer", "invitation"));
}

TEST_F(PopupTest, NewsThatMayHaveComeToAnEmptyChairAwaitTheNextTouch) {
    auto data = std::make_shared<BackendNotificationData>();
    data->Title = "no baby";
    data->Icon = "success";
    data->Priority = PopupPriority::PriorityBreedingTask;
    // Allows the news to be told by its banner alone, without a popup behind it.
    data->BannerSuffices = true;
    ShowPopupMessage news = Core::Popup<StandardBackendNotification>(&services, data, {{Button("OK")}});
    news.Id = 7;
    Wait(40);  // The player has heard what happened before they came.
    bus->Publish(news);
    Wait(10);
    EXPECT_EQ(Shown(), "no baby");
    Wait(60);
    EXPECT_EQ(Shown(), "");
    // Nobody has touched anything while the banner was there, so the first touch brings it once
    // more. It was seen then, and the second touch brings nothing.
    for (const char* shown : {"no baby", ""}) {
        application.GetInput().Press({5, 300});
        application.GetInput().Release({5, 300});
        Wait(10);
        EXPECT_EQ(Shown(), shown);
        Wait(60);
    }
}

TEST_F(PopupTest, ABannerDoesntComeBackWhenItsNewsAreReadElsewhere) {
    Wait(31);
    ShowPopupMessage task = News("task");
    task.Id = 1;
    bus->Publish(task);
    for (int tenth = 0; tenth < 100 && Shown().empty(); ++tenth) Wait(0.1);
    ASSERT_EQ(Shown(), "task");
    // Names the id set above. The banner is still on the screen and is then pushed away by the
    // answer too early to have been read, which would normally bring it back.
    bus->Publish(NewsReadMessage(&services, 1));
    bus->Publish(Popup("answer"));  // Before anybody could have read it.
    Wait(0.5);
    EXPECT_EQ(Shown(), "answer");
    Close();
    for (int second = 0; second < 60; ++second) {
        Wait(1);
        // Checked each second for a minute, because a banner that returns for a moment would be
        // missed by one look at the end.
        ASSERT_EQ(Shown(), "");
    }
}

TEST_F(PopupTest, AnOfferDoesntComeBackToWhoeverFollowsIt) {
    Wait(3);
    const auto build = std::make_shared<NotificationButton>(
        "Build", [](INotification&) { PopupManager::Instance()->SetHandsAreFull(true); });
    ShowPopupMessage offer = NoteBanner(&services, {.Title = "offer"});
    offer.Config.Buttons = {{build}};
    bus->Publish(offer);
    Wait(1.3);  // Before anybody could have read it.
    Tap(Find("BannerNotification")->GetBelow<Engine::Button>()->Host());
    PopupManager::Instance()->SetHandsAreFull(false);
    Wait(3);
    EXPECT_EQ(Shown(), "");
}

TEST_F(PopupTest, AnOfferComesBackOnceToWhoeverIsBusy) {
    Wait(3);
    ShowPopupMessage offer = NoteBanner(&services, {.Title = "offer", .NeedsHands = true});
    offer.Config.Buttons = {{Button("Build")}};
    bus->Publish(offer);
    int times = 0;
    for (int tree = 0; tree < 4; ++tree) {
        // The first round sees the offer, the second sees it return after the hands were full for
        // half a second. In rounds three and four it has used up its chances, hence two.
        Wait(tree == 0 ? 2 : 3);
        if (Shown() == "offer") ++times;
        PopupManager::Instance()->SetHandsAreFull(true);
        Wait(0.5);
        PopupManager::Instance()->SetHandsAreFull(false);
    }
    EXPECT_EQ(times, 2);
}

TEST_F(PopupTest, ABannerMakesRoomForAnswersOfLessPriority) {
    const auto praise = [this](const char* title, PopupPriority priority) {
        const ShowPopupMessage popup = Popup(title, {}, priority);
        popup.Config.Data->IsPraise = true;
        bus->Publish(popup);
    };
    PopupManager::Instance()->SetHandsAreFull(true);
    // Waits behind full hands for 12 seconds and has thereby become late praise, which comes as a
    // banner and leaves the park usable.
    praise("late", PopupPriority::PriorityNewTasks);
    Wait(12);
    PopupManager::Instance()->SetHandsAreFull(false);
    Wait(2);
    EXPECT_EQ(Shown(), "late");
    EXPECT_FALSE(PopupManager::Instance()->CoversPark());
    praise("prize", PopupPriority::PriorityEmployees);
    Wait(1);
    EXPECT_EQ(Shown(), "prize");
    Close();
    Wait(4);
    // Pushed aside by the prize, the banner is back for its second appearance; after the level it
    // doesn't get a third.
    EXPECT_EQ(Shown(), "late") << "The player may have been about to open it.";
    praise("level", PopupPriority::PriorityLevelup);
    Wait(1);
    EXPECT_EQ(Shown(), "level");
    Close();
    Wait(1);
    EXPECT_EQ(Shown(), "") << "That was the second time.";
}

// A tap that came too early for that was meant for something else.
TEST_F(PopupTest, SmallPraiseDoesNotComeBackToWhoeverHasSeenItAndGoesOn) {
    Wait(3);  // In the game.
    const std::vector prize{PopupDisplayData::Coins(400)};
    using Case = std::tuple<double, std::vector<PopupDisplayData>, std::string>;
    // Without a reward 1.5 seconds are enough to have seen it, 0.8 are not. With 400 coins the
    // same 1.5 seconds don't suffice, so the praise returns.
    for (const auto& [seconds, gained, shownAgain] :
         {Case(1.5, {}, ""), Case(0.8, {}, "task"), Case(1.5, prize, "task")}) {
        ShowPopupMessage praise = PraiseBanner(&services, {.Title = "task", .AdditionalData = gained});
        bus->Publish(praise);
        Wait(seconds);
        EXPECT_EQ(Shown(), "task");
        PopupManager::Instance()->SetIsChoosing(true);
        // Checked without a Wait: opening a menu has to remove the banner at once.
        EXPECT_EQ(Shown(), "");
        PopupManager::Instance()->SetIsChoosing(false);
        Wait(2);
        EXPECT_EQ(Shown(), shownAgain) << seconds;
        // Lets the banner end before the next case, which uses the same title and would otherwise
        // find the old one.
        Wait(8);
    }
}

TEST_F(PopupTest, WhatIsDoneInTheMenuOfAnAnimalIsPraisedBesideIt) {
    Wait(3);  // In the game.
    // The menu is open when the deed is done. Other banners wait until it closes, but praise for
    // what was done in it comes beside it.
    PopupManager::Instance()->SetIsChoosing(true);
    application.GetInput().KeyDown(Engine::Key::Space);
    application.Step(1.0 / 30);
    Engine::Input::NoteDeed();
    bus->Publish(PraiseBanner(&services, {.Title = "Play with 5 animals"}));
    Wait(1.5);
    EXPECT_EQ(Shown(), "Play with 5 animals");
    const Engine::Bounds banner = Need(Find("Board")->Get<Engine::Widget>()).WorldBounds();
    // The right edge of the banner lies left of the middle, where x is 0, so it keeps clear of the
    // other half of the screen.
    EXPECT_LT(banner.High().x, 0);
    EXPECT_FLOAT_EQ(banner.High().y, 1) << "at the upper edge of the screen, above the menu";
}

TEST_F(PopupTest, WhatADeedStillLacksGoesBeforeALetter) {
    Wait(40);
    PopupManager::Instance()->SetHandsAreFull(true);
    bus->Publish(NoteBanner(&services, {.Title = "letter", .NeedsHands = true}));
    // The letter has been waiting for five seconds when the deed happens. The path is news of this
    // deed and overtakes it, although both are notes of the same kind.
    Wait(5);
    application.GetInput().KeyDown(Engine::Key::Space);
    application.Step(1.0 / 30);
    Engine::Input::NoteDeed();
    bus->Publish(NoteBanner(&services, {.Title = "path", .NeedsHands = true}));
    PopupManager::Instance()->SetHandsAreFull(false);
    for (int tenth = 0; tenth < 100 && Shown().empty(); ++tenth) Wait(0.1);
    EXPECT_EQ(Shown(), "path");
}

TEST_F(PopupTest, EachDeedIsPraisedSoonAndBeforeAnOfferOfTheNext) {
    Wait(3);  // In the game.
    application.GetInput().KeyDown(Engine::Key::Space);
    application.Step(1.0 / 30);
    Engine::Input::NoteDeed();
    ShowPopupMessage offer = NoteBanner(&services, {.Title = "offer", .NeedsHands = true});
    const ShowPopupMessage parts = InvitingBanner(&services, {.Title = "parts", .IsPraise = true}, [] {});
    for (const auto& banner :
         {parts, offer, PraiseBanner(&services, {.Title = "first"}), PraiseBanner(&services, {.Title = "second"})}) {
        // The elements of the list are constant, so a copy is needed to set the delay.
        ShowPopupMessage soon = banner;
        soon.SetDelay(0.5);
        bus->Publish(soon);
    }
    std::vector<std::string> shown;
    for (int moment = 0; moment < 250; ++moment) {
        Wait(0.1);
        if (!Shown().empty() && (shown.empty() || shown.back() != Shown())) shown.push_back(Shown());
    }
    // Sent as parts, offer, first, second, and due at the same time. Praise for the deeds keeps
    // its own order, then comes the offer; the inviting banner is last although it is marked as
    // praise.
    EXPECT_THAT(shown, ElementsAre("first", "second", "offer", "parts"));
}

TEST_F(PopupTest, AnOfferWaitsForWhoeverThinksAboutItButNotForWhoGoesOn) {
    Wait(40);
    for (const bool goesOn : {false, true}) {
        bus->Publish(InvitingBanner(&services, {.Title = "offer"}, [] {}));
        Wait(5);
        // After five seconds the player does something else. Without that the offer is still there
        // after 15 seconds, with it it has gone; after 35 it has ended in both cases.
        if (goesOn) application.GetInput().KeyDown(Engine::Key::Space);
        Wait(10);
        EXPECT_EQ(Shown(), goesOn ? "" : "offer");
        Wait(20);
        EXPECT_EQ(Shown(), "");
    }
}

TEST_F(PopupTest, NoOfferComesWhereTheButtonOfAnotherHasJustBeen) {
    // The rule has to hold whether the banner before was an offer or praise.
    for (const ShowPopupMessage& first :
         {InvitingBanner(&services, {.Title = "offer"}, [] {}), PraiseBanner(&services, {.Title = "task"})}) {
        Wait(40);
        bus->Publish(first);
        ShowPopupMessage letter = InvitingBannerAfterNews(&services, {.Title = "letter"}, [] {});
        letter.SetDelay(0.5);
        bus->Publish(letter);
        Wait(1);
        for (int tenth = 0; tenth < 300 && Shown() != ""; ++tenth) Wait(0.1);
        // Counted from the moment the first banner has gone: nothing for four seconds, the letter
        // by the sixth. That keeps a tap meant for the old button from hitting the new one.
        Wait(4);
        EXPECT_EQ(Shown(), "");
        Wait(2);
        EXPECT_EQ(Shown(), "letter");
    }
}

TEST_F(PopupTest, PraiseThatNobodyExpectsIsLeftTimeToBeRead) {
    Wait(40);
    // Ninety characters take longer to read than a title. The praise is still there after five
    // seconds, while in the next test a short one has made room by then.
    const std::string lines(90, 'x');
    bus->Publish(PraiseBanner(&services, {.Title = "trophies", .Content = lines}));
    bus->Publish(NoteBanner(&services, {.Title = "letter", .NeedsHands = true}));
    Wait(5);
    EXPECT_EQ(Shown(), "trophies");
    Wait(3);
    EXPECT_EQ(Shown(), "letter");
}

TEST_F(PopupTest, AnOfferFollowsAsSoonAsPraiseHasBeenRead) {
    Wait(3);  // In the game.
    bus->Publish(PraiseBanner(&services, {.Title = "species"}));
    bus->Publish(NoteBanner(&services, {.Title = "path", .NeedsHands = true}));
    // The offer was ready from the start. It waits while the praise is being read, for at least
    // three seconds, and has to take over within the next two.
    Wait(3);
    EXPECT_EQ(Shown(), "species");
    Wait(2);
    EXPECT_EQ(Shown(), "path");
}

TEST_F(PopupTest, PraiseLetsSmallNewsComeBackAtOnceIfNobodyCouldReadThem) {
    // Three seconds on the screen count as read, one second doesn't. In the second case the
    // contest has to return soon after the praise has gone.
    for (const auto& [seconds, shownAgain] : {std::pair(3, ""), std::pair(1, "contest")}) {
        Wait(40);
        bus->Publish(News("contest"));
        for (int tenth = 0; tenth < 100 && Shown().empty(); ++tenth) Wait(0.1);
        Wait(seconds);
        // Makes sure the banner is still up; otherwise the praise would interrupt nothing and the
        // last check would mean little.
        ASSERT_EQ(Shown(), "contest");
        bus->Publish(PraiseBanner(&services, {.Title = "task"}));
        Wait(1);
        EXPECT_EQ(Shown(), "task");
        for (int tenth = 0; tenth < 100 && Shown() == "task"; ++tenth) Wait(0.1);
        Wait(1);
        EXPECT_EQ(Shown(), shownAgain) << seconds;
    }
}

TEST_F(PopupTest, NewsThatThePlayerPutsAsideComeAgainUntilTheyCouldBeRead) {
    // With its longer text the news needs more than four seconds to count as read: put aside after
    // two or four it returns, after seven it doesn't.
    for (const auto& [seconds, shownAgain] : {std::pair(2, "contest"), std::pair(4, "contest"), std::pair(7, "")}) {
        Wait(40);
        const ShowPopupMessage news = News("contest");
        news.Config.Data->Content =
            "Take a picture of your zoo, and vote for those of the others. The best win a prize.";
        bus->Publish(news);
        for (int tenth = 0; tenth < 100 && Shown().empty(); ++tenth) Wait(0.1);
        Wait(seconds);
        ASSERT_EQ(Shown(), "contest");
        PopupManager::Instance()->PutBannerAside();
        EXPECT_EQ(Shown(), "");
        // Waits up to 23 seconds for the return. The Wait before the last check is just as long,
        // so a third appearance would have had the same chance.
        for (int tenth = 0; tenth < 230 && Shown().empty(); ++tenth) Wait(0.1);
        EXPECT_EQ(Shown(), shownAgain) << seconds;
        Wait(1);
        PopupManager::Instance()->PutBannerAside();
        Wait(23);
        EXPECT_EQ(Shown(), "") << "for the third time";
    }
}

TEST_F(PopupTest, WhoHasLeftABabyWaitingIsPraisedAtOnceAgain) {
    bus->Publish(HideLoadingScreenMessage(&services));
    const ShowPopupMessage welcome = Popup("baby", {}, PopupPriority::PriorityBreeding);
    welcome.Config.Data->IsPraise = true;
    bus->Publish(welcome);
    Wait(5);
    EXPECT_EQ(Shown(), "baby");
    bus->Publish(GamePausedMessage(&services));
    // Longer than a minute, with the baby still open. Time away must not leave the game thinking
    // that praise has to wait.
    Wait(65);
    bus->Publish(GameResumedMessage(&services));
    Close();
    Wait(20);
    bus->Publish(PraiseBanner(&services, {.Title = "task"}));
    Wait(3);
    EXPECT_EQ(Shown(), "task");
}

TEST_F(PopupTest, AGoalAndTheTrophyForItMakeOneBanner) {
    Wait(3);  // In the game.
    bus->Publish(PraiseBanner(&services, {.Title = "Well done!",
                                          .Content = "Feed 5 animals",
                                          .InShort = "Feed 5 animals",
                                          .AdditionalData = {PopupDisplayData::Experience(100)}}));
    // Within this short time the two banners become one: it keeps the title of the first and puts
    // their short lines below each other.
    Wait(0.3);
    bus->Publish(
        PraiseBanner(&services, {.Title = "A trophy!",
                                 .InShort = "A trophy!",
                                 .AdditionalData = {PopupDisplayData::Experience(200), PopupDisplayData::Coins(400)}}));
    Wait(0.8);
    EXPECT_EQ(Shown(), "Well done!");
    std::vector<std::string> texts;
    for (const Engine::Label* label : Find("BannerNotification")->GetAllBelow<Engine::Label>()) {
        texts.push_back(label->Text());
    }
    // The experience is added up, 100 + 200 = 300, while the coins keep their own amount of 400.
    EXPECT_THAT(texts, IsSupersetOf({"Feed 5 animals\nA trophy!", "300", "400"}));
    Wait(7);
    EXPECT_EQ(Shown(), "Well done!") << "The player rests, and may still read it.";
    Wait(3);
    EXPECT_EQ(Shown(), "");
}

TEST_F(PopupTest, PraiseThatHasHadToWaitComesTogether) {
    Wait(3);  // In the game.
    // Holds praise back for six seconds. "feed" is sent at the start and "brush" after four, so
    // both are waiting when the time is up, and one banner tells them in the order of arrival.
    PopupManager::Instance()->LetWatch(6);
    for (const char* task : {"feed", "brush"}) {
        bus->Publish(PraiseBanner(&services, {.Title = task, .Content = task, .InShort = task}));
        Wait(4);
    }
    const auto* banner = Find("BannerNotification")->Get<BannerNotification>();
    EXPECT_EQ(Need(Need(banner).GetData()).Content, "feed\nbrush");
}

TEST_F(PopupTest, ALevelLetsThePlayerReadWhatHasBroughtIt) {
    Wait(3);  // In the game.
    const ShowPopupMessage level = Popup("level", {}, PopupPriority::PriorityLevelup);
    level.Config.Data->IsPraise = true;
    bus->Publish(PraiseBanner(&services, {.Title = "species"}));
    // The species has just become visible. The level has to leave it some time instead of
    // replacing it at once.
    Wait(0.8);
    bus->Publish(level);
    std::vector<std::string> shown;
    for (int moment = 0; moment < 50; ++moment) {
        Wait(0.1);
        if (shown.empty() || shown.back() != Shown()) shown.push_back(Shown());
        if (Shown() == "level") Close();
    }
    // Empty titles are recorded, too, so the level follows directly, and the species doesn't
    // return after it.
    EXPECT_THAT(shown, ElementsAre("species", "level", ""));
}

TEST_F(PopupTest, PraiseThatAWindowCoversComesAgainIfNobodyHasSeenIt) {
    Wait(3);  // In the game.
    using Case = std::tuple<double, double, std::string>;
    // 1.5 seconds count as seen. After 0.8 the praise returns when the window closes soon, but not
    // when the player stayed there for 40 seconds, since it would be out of date.
    for (const auto& [seconds, secondsInWindow, shownAgain] :
         {Case(1.5, 1, ""), Case(0.8, 1, "task"), Case(0.8, 40, "")}) {
        bus->Publish(PraiseBanner(&services, {.Title = "task"}));
        Wait(seconds);
        EXPECT_EQ(Shown(), "task");
        // No real window is needed: the messages tell the popups that one covers them, and the
        // banner goes at once.
        bus->Publish(WindowOpenedMessage(&services, TypeId::Of<PopupManager>()));
        EXPECT_EQ(Shown(), "");
        PopupManager::Instance()->LetWatch(secondsInWindow);
        Wait(secondsInWindow);
        bus->Publish(WindowClosedMessage(&services, TypeId::Of<PopupManager>()));
        Wait(1);
        EXPECT_EQ(Shown(), shownAgain) << seconds << " " << secondsInWindow;
        Wait(8);
    }
}

TEST_F(PopupTest, ANoteDoesNotComeBackAfterThePopupThatHasCoveredIt) {
    bus->Publish(NoteBanner(&services, {.Title = "sent"}));
    // Long enough to have been noticed, so the note has done its work when the answer covers it.
    Wait(1.5);
    EXPECT_EQ(Shown(), "sent");
    bus->Publish(Popup("answer"));
    Wait(1);
    EXPECT_EQ(Shown(), "answer");
    Close();
    Wait(2);
    EXPECT_EQ(Shown(), "");
}

TEST_F(PopupTest, ANoteDoesNotWaitForTheEndOfWhatStandsThere) {
    Wait(3);
    for (const ShowPopupMessage& before :
         {NoteBanner(&services, {.Title = "sent"}), NoteBanner(&services, {.Title = "offer", .NeedsHands = true})}) {
        bus->Publish(before);
        Wait(1.5);
        EXPECT_EQ(Shown(), before.Config.Data->Title);
        // The note is over one second after it was made. If it waited for the banner before it to
        // end, it would never be shown, so its appearance proves that it has replaced that banner.
        // Real time is used because requests are due by it.
        const auto isLate = [until = RealTime() + 1] { return RealTime() > until; };
        bus->Publish(NoteBanner(&services, {.Title = "none", .IsOver = isLate}));
        Wait(0.5);
        EXPECT_EQ(Shown(), "none");
        Wait(20);
    }
}

TEST_F(PopupTest, NotesThatHaveHadToWaitFollowThePopupsThatWouldTakeTheirPlace) {
    Wait(12);  // In the game.
    bus->Publish(Popup("question"));
    for (const char* note : {"sent", "saved"}) bus->Publish(NoteBanner(&services, {.Title = note}));
    bus->Publish(Popup("level", {}, PopupPriority::PriorityLevelup, true));
    // Question and level are popups and would cover the notes; these have to stay back until both
    // are closed rather than be used up in between.
    Wait(2);
    std::vector<std::string> shown;
    // Close runs at frames 0 and 60, first for the question and then for the level, which leaves
    // the last two seconds to the notes. Looking at each frame catches a note that is soon
    // replaced by the next.
    for (int frame = 0; frame < 120; ++frame) {
        if (frame % 60 == 0) Close();
        application.Step(1.0 / 30);
        if (!Shown().empty() && (shown.empty() || shown.back() != Shown())) shown.push_back(Shown());
    }
    EXPECT_THAT(shown, ElementsAre("level", "sent", "saved"));
}

TEST_F(PopupTest, NewsWaitUntilThePlayerHasSeenWhatHappens) {
    PopupManager::Instance()->LetWatch(3);
    bus->Publish(News("task"));
    Wait(2.5);
    EXPECT_EQ(Shown(), "") << "before cards that still fly";
    bus->Publish(ShowLoadingScreenMessage(&services));
    // The three seconds of watching end during this wait, so from then on it is the loading screen
    // alone that holds the news back.
    Wait(1.5);
    EXPECT_EQ(Shown(), "") << "on the way to a friend";
    bus->Publish(HideLoadingScreenMessage(&services));
    Wait(1);
    EXPECT_EQ(Shown(), "task");
}

TEST_F(PopupTest, NewsThatArePickedGoOrWaitAgainWhenThePlayerIsQuicker) {
    auto news = std::make_shared<BackendNotificationData>();
    news->Title = "task";
    news->Icon = "success";
    news->Priority = PopupPriority::PriorityFriends;
    ShowPopupMessage popup = Core::Popup<StandardBackendNotification>(&services, news, {{Button("OK")}});
    popup.Id = 1;
    // Long enough for the news to be chosen, but too short for it to be on the screen. Both halves
    // of the test interfere at that moment.
    constexpr double UntilPicked = 1.2;
    bus->Publish(popup);
    Wait(UntilPicked);
    bus->Publish(NewsReadMessage(&services, 1));  // Where the player went by themselves.
    Wait(1);
    EXPECT_EQ(Shown(), "");

    // The same id was reported as read above. Publishing it again has to work, and full hands may
    // only delay it, not use it up.
    bus->Publish(popup);  // Nobody has seen it yet.
    Wait(UntilPicked);
    PopupManager::Instance()->SetHandsAreFull(true);
    Wait(1);
    EXPECT_EQ(Shown(), "");
    PopupManager::Instance()->SetHandsAreFull(false);
    Wait(1);
    EXPECT_EQ(Shown(), "task");
}

TEST_F(PopupTest, AnAnswerComesBeforePraiseThatNobodyHasSeenYet) {
    auto task = std::make_shared<BackendNotificationData>();
    task->Title = "task";
    task->Icon = "success";
    task->Priority = PopupPriority::PriorityTasks;
    task->IsPraise = true;
    Wait(12);  // In the game.
    bus->Publish(Core::Popup<StandardBackendNotification>(&services, task, {{Button("OK")}}));
    // The praise has been chosen, but nobody can have seen it yet. The question goes first, and
    // the task must still come afterwards.
    Wait(0.3);
    bus->Publish(Popup("question"));
    Wait(1);
    EXPECT_EQ(Shown(), "question");
    Close();
    Wait(1);
    EXPECT_EQ(Shown(), "task");
}

// Two explorers look for the same bones, and the second brings the last of them.
TEST_F(PopupTest, NewsOfOneKindStandInTheOrderInWhichTheyCame) {
    for (const bool isLast : {false, true}) {
        auto find = std::make_shared<BackendNotificationData>();
        find->Title = "bones";
        find->InShort = isLast ? "Parts so far: 7" : "Parts so far: 4";
        find->Priority = PopupPriority::PriorityBreeding;
        // The second find alone has fireworks, which usually brings news to the front. Within one
        // list it still has to stay behind the first.
        find->ShowFireworks = isLast;
        bus->Publish(Core::Popup<StandardBackendNotification>(&services, find, {{Button("OK")}}));
    }
    Wait(6);
    std::vector<std::string> lines;
    for (const Engine::Label* label : Find("NewsListNotification")->GetAllBelow<Engine::Label>()) {
        // The list has other labels as well, such as headlines and buttons; the lines about the
        // parts are all that matters here.
        if (label->Text().starts_with("Parts")) lines.push_back(label->Text());
    }
    EXPECT_THAT(lines, ElementsAre("Parts so far: 4", "Parts so far: 7"));
}

TEST_F(PopupTest, JoinedNewsTellOnlyWhatIsStillTrue) {
    Wait(40);  // Banners tell them now.
    std::set<std::string> untrue;
    for (const std::string text : {"Letter from Ada", "Letter from Ben", "Letter from Cleo", "Letter from Dora"}) {
        auto news = std::make_shared<BackendNotificationData>();
        news->Title = news->InShort = text;
        news->Priority = PopupPriority::PriorityFriends;
        // Each news item keeps its own text by value, while the set is shared, so the test can
        // make one of them untrue after it was sent.
        news->IsOver = [&untrue, text] { return untrue.contains(text); };
        bus->Publish(Core::Popup<StandardBackendNotification>(&services, news, {{Button("OK")}}));
    }
    const auto next = [this] {
        for (int tenth = 0; tenth < 600 && Shown().empty(); ++tenth) Wait(0.1);
        return Find("NewsBanner")->FindBelow("Content")->Get<Engine::Label>()->Text();
    };
    // Two letters go into each banner. Cleo's becomes untrue before the second one is made, so
    // Dora's stands there alone and without a bullet.
    EXPECT_EQ(next(), "• Letter from Ada\n• Letter from Ben");
    untrue = {"Letter from Cleo"};
    Close();
    EXPECT_EQ(next(), "Letter from Dora");
}

// After a night away there may be many of them. Errors don't wait in that line.
TEST_F(PopupTest, NewsComeOneAfterTheOther) {
    for (const char* title : {"gift", "task", "trophy", "booster"}) bus->Publish(News(title));
    std::vector<std::string> seen;
    const auto play = [&](double seconds) {
        for (double passed = 0; passed < seconds; passed += 1) {
            Wait(1);
            if (Shown().empty()) continue;
            seen.push_back(Shown());
            Close();
        }
        // Returns what was seen and empties the list, so each call reports its own stretch of
        // time.
        return std::exchange(seen, {});
    };
    // Although each popup is closed within a second, 40 seconds bring just two of the four. The
    // error then comes ahead of the trophy without waiting for the pause between news.
    EXPECT_THAT(play(40), ElementsAre("gift", "task"));
    bus->Publish(Popup("error"));
    EXPECT_THAT(play(20), ElementsAre("error", "trophy"));
    EXPECT_THAT(play(60), ElementsAre("booster"));
}

TEST_F(PopupTest, ForgetsEverythingOfTheOldSession) {
    const auto restart = std::make_shared<NotificationButton>("Restart", [this](INotification&) {
        // The old session ends while the button that caused it is still being handled. The end of
        // the old popup must not close "sorry", which uses the same view.
        bus->Publish(DeInitializeApplicationMessage(&services));
        bus->Publish(Popup("sorry"));  // In the same view as the popup whose button this is.
    });
    bus->Publish(Popup("old", {{restart}}));
    bus->Publish(Popup("waiting"));
    Wait(0.5);
    Tap(Find("ButtonContainer")->GetBelow<Engine::Button>()->Host());
    Wait(0.5);
    EXPECT_EQ(Shown(), "sorry");
    // The old popup's OnClose belongs to the session that is gone and must not run; "waiting" has
    // been dropped as well, which the empty screen at the end shows.
    EXPECT_TRUE(happened.empty());
    Close();
    EXPECT_EQ(Shown(), "");
}

TEST_F(PopupTest, ClosesAlthoughAFeatureFails) {
    Engine::SetLogSilent(true);
    ShowPopupMessage failing = Popup("failing");
    // Three popups fail one after the other: a callback that throws, data of the wrong type, and a
    // notification class without a body. None may block the line, so "last" has to appear.
    failing.Config.Data->OnClose = [](INotification&) { throw std::runtime_error("no"); };
    bus->Publish(failing);
    const auto wrongData = std::make_shared<INotificationData>();
    bus->Publish(Core::Popup<StandardBackendNotification>(&services, wrongData));
    class UnwrittenNotification;
    bus->Publish(Core::Popup<UnwrittenNotification>(&services, wrongData));
    bus->Publish(Popup("last"));
    Wait(0.5);
    // Called on the notification itself, because the back key would skip the OnClose that is to
    // throw.
    Find("StandardNotification")->Get<StandardNotification>()->Close();
    Wait(1);
    EXPECT_EQ(Shown(), "last");
    Engine::SetLogSilent(false);
}

TEST_F(PopupTest, PriceButtonsShowOnePriceAndSellAnother) {
    int paid = -1;
    auto button = std::make_shared<PriceNotificationButton>(
        VOPrice{.Price = 250}, "buy $price", [&](INotification&, const VOPrice& price) { paid = price.Price; });
    bus->Publish(Popup("Shop", {{button}}));
    Wait(0.5);
    EXPECT_EQ(Read("ButtonContainer"), "buy 250");
    EXPECT_TRUE(Find("ButtonContainer")->FindBelow("Icon")->Active());
    // Changes the price on the label alone. At 0 the words for a free item replace the number and
    // the icon goes, but the callback still receives the 250 that the button was made with.
    button->Refresh(VOPrice{.Price = 0});
    EXPECT_EQ(Read("ButtonContainer"), "employee_selection_for_free");
    EXPECT_FALSE(Find("ButtonContainer")->FindBelow("Icon")->Active());
    Tap(Find("ButtonContainer")->GetBelow<Engine::Button>()->Host());
    EXPECT_EQ(paid, 250);
}

}  // namespace
}  // namespace Verantis::Core
