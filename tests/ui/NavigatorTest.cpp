/*
 * Opens and closes windows through messages on the bus and checks what Navigator, PopupManager and
 * the screen make of it. The fixture puts three window types of its own into the scene, and its
 * two subscriptions turn opened and closed messages into strings, so that a test can compare the
 * whole sequence at once. Tests send a request, let simulated time pass with Wait or Step, and
 * then look. The seconds are part of what is checked: animations, refused early taps and waiting
 * popups depend on them, so a changed duration can turn a test into a different one.
 */
#include <gmock/gmock.h>

#include "core/Initializer.h"
#include "core/ParkSwitchedMessage.h"
#include "engine/base/Log.h"
#include "engine/widgets/Button.h"
#include "tests/ui/ScreenTest.h"
#include "ui/OpenView.h"
#include "ui/hud/LoadingScreenMessages.h"
#include "ui/popups/BannerNotification.h"
#include "ui/popups/StandardPopup.h"

namespace Verantis::Core {

// Two windows of this test; their layouts are the plain frame.
class FirstTestWindow : public BaseWindow {
public:
    WindowMode Mode() const override { return Modality; }
    // Static, so that a test can choose the mode without holding the window, and before it opens.
    // The value outlives a single test, which is why the fixture's constructor sets it again.
    static inline WindowMode Modality{};
};
struct TestAction : BaseWindowAction {
    int Tab = 0;
};
class SecondTestWindow : public ActionWindow<TestAction> {
public:
    // -1 tells a window opened without an action from one opened with a default TestAction, whose
    // Tab is 0.
    int Tab() const { return WindowAction ? WindowAction->Tab : -1; }
};
class FailingTestWindow : public BaseWindow {
protected:
    void Init() override { throw std::runtime_error("no"); }
};

namespace {

using Engine::TypeId;
using testing::ElementsAre;

class NavigatorTest : public ScreenTest {
protected:
    NavigatorTest() {
        // ClosesAWindowAfterItsAnimation and LeavesUsableWhatTheModeSays end with NonModal;
        // without this line the tests that expect an overlay would depend on the order in which
        // they run.
        FirstTestWindow::Modality = WindowMode::FullyModal;
        bus->Subscribe<WindowOpenedMessage>(
            &services, [this](const auto& message) { happened.push_back("opened " + message.WindowType.Name()); });
        bus->Subscribe<WindowClosedMessage>(
            &services, [this](const auto& message) { happened.push_back("closed " + message.WindowType.Name()); });
        AddWindow<FirstTestWindow>();
        AddWindow<SecondTestWindow>();
        AddWindow<FailingTestWindow>();
    }
    template <class T>
    void AddWindow() {
        // The copy starts inactive, so the component is added, named and bound before anything of
        // it can appear. The name has to be the type's name, because tests look windows up with
        // it, as in Find("FirstTestWindow").
        auto& window = application.GetLayouts().Find("WindowFrame").InstantiateInactive(*Find("Windows"));
        window.SetName(Engine::TypeName<T>());
        auto& view = window.Add<T>();
        Engine::Bindings bind(view, nullptr, [](const auto&, const auto&) {});
        view.BindFrame(bind);
        view.Bind(bind);
    }
    template <class T>
    void Show(std::shared_ptr<BaseWindowAction> action = nullptr) {
        bus->Publish(OpenWindow<T>(&services, std::move(action)));
        // Half a second is enough for the close button to accept a tap, which
        // ClosesAWindowAfterItsAnimation relies on; 0.2 seconds would be too short, as
        // TakesNoTapThatWasOnItsWayWhenItOpened shows.
        Wait(0.5);
    }

    Navigator& navigator = Engine::Need(Navigator::Instance());
    std::vector<std::string> happened;
};

TEST_F(NavigatorTest, TellsWhenThereIsNoSuchWindow) {
    int popups = 0;
    bus->Subscribe<ShowPopupMessage>(&services, [&popups](const auto&) { ++popups; });
    // The type is declared right here without a body, and no window of that name was added.
    // OpenWindow therefore has to manage with an incomplete type, and the player gets one popup
    // instead of a window.
    Show<struct UnbuiltWindow>();
    EXPECT_EQ(popups, 1);
    EXPECT_FALSE(Navigator::IsWindowOpen());
}

TEST_F(NavigatorTest, ShowsOneWindowAtATime) {
    Show<FirstTestWindow>();
    auto action = std::make_shared<TestAction>();
    action->Tab = 3;
    Show<SecondTestWindow>(action);
    EXPECT_FALSE(Shows("FirstTestWindow"));
    EXPECT_TRUE(Shows("SecondTestWindow"));
    EXPECT_EQ(dynamic_cast<SecondTestWindow&>(*navigator.CurrentBaseWindow()).Tab(), 3);
    // While the second window is already the current one, the open type is still that of the
    // first. OnlyTheEndOfTheShownWindowEndsTheOverlay shows it change to the second once the first
    // is closed.
    EXPECT_EQ(navigator.GetOpenWindowType(), TypeId::Of<FirstTestWindow>());
    // Opened again without an action, the window must not keep the one from before: Tab() goes
    // from 3 to -1.
    Show<SecondTestWindow>();
    EXPECT_EQ(dynamic_cast<SecondTestWindow&>(*navigator.CurrentBaseWindow()).Tab(), -1);
    // A window that gives way to another sends no closed message, and opening the one that is
    // already shown is reported again.
    EXPECT_THAT(happened, ElementsAre("opened FirstTestWindow", "opened SecondTestWindow", "opened SecondTestWindow"));
}

TEST_F(NavigatorTest, ClosesAWindowAfterItsAnimation) {
    Show<FirstTestWindow>();
    EXPECT_TRUE(navigator.IsOverlayShown());
    Tap(*Find("FirstTestWindow")->FindBelow("CloseButton"));
    // Directly after the tap the window still counts as open, since its closing animation has yet
    // to run; half a second later both window and overlay are gone.
    EXPECT_TRUE(Navigator::IsWindowOpen());
    Wait(0.5);
    EXPECT_FALSE(Navigator::IsWindowOpen());
    EXPECT_FALSE(navigator.IsOverlayShown());
    EXPECT_FALSE(Shows("FirstTestWindow"));
    EXPECT_THAT(happened, ElementsAre("opened FirstTestWindow", "closed FirstTestWindow"));

    FirstTestWindow::Modality = WindowMode::NonModal;
    Show<FirstTestWindow>();
    // This is the object that was closed a moment ago, so whatever its closing animation did to
    // the alpha has to be undone when it opens again.
    EXPECT_EQ(Find("FirstTestWindow")->Get<Engine::Widget>()->Alpha(), 1);
    EXPECT_FALSE(navigator.IsOverlayShown());
    bus->Publish(CloseCurrentWindowMessage(&services));
    Wait(0.5);
    EXPECT_FALSE(Navigator::IsWindowOpen());
}

TEST_F(NavigatorTest, WhoLooksAroundInAWindowIsPraisedThereForWhatTheyDidJustBefore) {
    PopupManager& popups = Engine::Need(PopupManager::Instance());
    Wait(3);  // In the game.
    // With 1 second to watch, the praise arrives inside the window, checked 2.5 seconds after it
    // was sent. With 15 it is checked after 16.5 seconds, has come too late for the deed, and
    // waits until the window closes. The 10 below merely separates the two cases.
    for (const double seconds : {1, 15}) {
        // A touch, one step and NoteDeed together make a player who has just done something; the
        // praise further down is meant for this deed.
        application.GetInput().Press({5, 300});
        application.GetInput().Release({5, 300});
        application.Step(0.1);
        Engine::Input::NoteDeed();
        bus->Publish(OpenWindow<FirstTestWindow>(&services));
        popups.LetWatch(seconds);
        bus->Publish(Popup(&services, {.Title = "level", .Priority = PopupPriority::PriorityLevelup, .IsPraise = true},
                           {TextButton("OK")}));
        Wait(seconds + 1.5);
        EXPECT_EQ(popups.HasOpenPopup(), seconds < 10);
        bus->Publish(CloseCurrentWindowMessage(&services));
        Wait(0.5);
        EXPECT_TRUE(popups.HasOpenPopup());
        bus->Publish(CloseCurrentPopupMessage(&services));
        Wait(1);
    }
}

TEST_F(NavigatorTest, OnlyTheEndOfTheShownWindowEndsTheOverlay) {
    Show<FirstTestWindow>();
    Show<SecondTestWindow>();
    bus->Publish(CloseWindow<FirstTestWindow>(&services));
    // Checked without any Wait: closing the window that was replaced must not even briefly take
    // the overlay from the one on the screen.
    EXPECT_TRUE(Shows("SecondTestWindow") && Navigator::IsWindowOpen() && navigator.IsOverlayShown());
    EXPECT_EQ(navigator.GetOpenWindowType(), TypeId::Of<SecondTestWindow>());
}

TEST_F(NavigatorTest, AWindowThatFailsIsClosed) {
    // The exception from Init is expected here. The setting is global, so it has to be switched
    // back before the test ends, or later tests would run with a silent log.
    Engine::SetLogSilent(true);
    Show<FailingTestWindow>();
    Engine::SetLogSilent(false);
    EXPECT_FALSE(Shows("FailingTestWindow") || Navigator::IsWindowOpen() || navigator.IsOverlayShown());
}

TEST_F(NavigatorTest, TheBackKeyCountsWhileAWindowAppears) {
    bus->Publish(OpenWindow<FirstTestWindow>(&services));
    // One frame only, so the window is still appearing when the close request arrives. The request
    // must not get lost, or the window would stand there half a second later.
    application.Step(1.0 / 30);
    bus->Publish(CloseCurrentWindowMessage(&services));
    Wait(0.5);
    EXPECT_FALSE(Navigator::IsWindowOpen());
}

TEST_F(NavigatorTest, ARestartLeavesNothingOfTheLastPlayer) {
    Show<FirstTestWindow>();
    bus->Publish(ShowErrorMessage(&services, "text"));
    bus->Publish(DeInitializeApplicationMessage(&services));
    EXPECT_FALSE(Navigator::IsWindowOpen());
    // The windows have to be gone as soon as Publish returns; the popup is given a tenth of a
    // second.
    EXPECT_EQ(Find("Windows")->ChildCount(), 0U);
    Wait(0.1);
    EXPECT_EQ(Find("StandardNotification"), nullptr);
}

TEST_F(NavigatorTest, LeavesUsableWhatTheModeSays) {
    // Asks which object a tap at the button's place would reach. If something lies above the
    // button, another object answers and the area isn't usable.
    const auto usable = [this](const char* area) {
        const Engine::SceneObject& button = Find(area)->GetBelow<Engine::Button>()->Host();
        return application.GetInterface().ObjectAt(PlaceOf(button)) == &button;
    };
    struct Case {
        WindowMode mode;
        bool balances, menu;
    };
    // The modes go from strict to open: neither area, only the balances, then both. The window
    // isn't closed between the cases, so opening it again has to apply the new mode.
    for (const Case& expected :
         {Case{WindowMode::FullyModal, false, false}, Case{WindowMode::ResourcesUsable, true, false},
          Case{WindowMode::NonModal, true, true}}) {
        FirstTestWindow::Modality = expected.mode;
        Show<FirstTestWindow>();
        // Without this the window itself could cover a button and hide the answer, which should
        // depend on the overlay alone.
        Find("FirstTestWindow")->SetLocalPosition({5000, 0, 0});  // What lies below it is not the question here.
        EXPECT_EQ(usable("Balance"), expected.balances);
        EXPECT_EQ(usable("BankButtonDefault"), expected.menu);
    }
}

TEST_F(NavigatorTest, KeepsNewsFromWindowsUntilTheyClose) {
    Show<FirstTestWindow>();
    auto gift = ShowTextMessage(&services, "gift", "", "");
    // Data is reached through a pointer and has to be changed before the message is published,
    // since the priority decides how long the gift waits.
    gift.Config.Data->Priority = PopupPriority::PriorityFriends;
    bus->Publish(gift);
    Wait(5);
    EXPECT_FALSE(PopupManager::Instance()->HasOpenPopup());
    application.GetInput().Press({5, 300});  // On its close button, say.
    application.GetInput().Release({5, 300});
    Wait(0.1);
    // Closing alone isn't enough after a fresh touch: one second later nothing has come, six
    // seconds later the gift is there.
    navigator.CloseCurrentWindow();
    Wait(1);
    EXPECT_FALSE(PopupManager::Instance()->HasOpenPopup()) << "the player goes after something else";
    Wait(5);
    EXPECT_TRUE(PopupManager::Instance()->HasOpenPopup());
}

// They answer only whoever looks at it.
TEST_F(NavigatorTest, NewsOfAWindowOpenNothingOverWhatThePlayerHolds) {
    PopupManager& popups = Engine::Need(PopupManager::Instance());
    const auto tell = [this] {
        // The Window field ties the news to FirstTestWindow. The two halves of this test let that
        // window end in different ways, and then the player's hands are full when the news could
        // come.
        bus->Publish(Popup(
            &services,
            {.Content = "news", .Priority = PopupPriority::PriorityBreeding, .Window = TypeId::Of<FirstTestWindow>()}));
    };
    Show<FirstTestWindow>();
    // The first window ends by being replaced, not by being closed, and news sent afterwards must
    // still recognize that nobody looks at it.
    Show<SecondTestWindow>();  // In its place.
    navigator.CloseCurrentWindow();
    Wait(0.5);
    popups.SetHandsAreFull(true);
    tell();
    Wait(1);
    EXPECT_FALSE(popups.HasOpenPopup());

    popups.SetHandsAreFull(false);
    Show<FirstTestWindow>();
    // Here the news is sent while its window is open, but the error stands in front of it. By the
    // time the error is closed, the window has gone and the hands are full, so the news has missed
    // its moment.
    bus->Publish(ShowErrorMessage(&services, "an answer that stands before them"));
    tell();
    navigator.CloseCurrentWindow();
    Wait(0.5);
    popups.SetHandsAreFull(true);
    bus->Publish(CloseCurrentPopupMessage(&services));
    Wait(1);
    EXPECT_FALSE(popups.HasOpenPopup());
}

TEST_F(NavigatorTest, KeepsAnswersFromWindowsThatComeLate) {
    Show<FirstTestWindow>();
    Wait(3);  // What was earned before it opened isn't praised there, nor what happens by itself.
    // Leaves the press down on purpose; each caller decides when to release it.
    const auto doSomething = [this] {
        application.GetInput().Press({5, 300});
        application.Step(1.0 / 30);
        Engine::Input::NoteDeed();
    };
    doSomething();
    application.GetInput().Release({5, 300});
    Wait(1);
    auto praise = ShowTextMessage(&services, "task", "", "");
    praise.Config.Data->Priority = PopupPriority::PriorityLevelup;
    praise.Config.Data->IsPraise = true;
    bus->Publish(praise);
    Wait(0.1);
    EXPECT_TRUE(PopupManager::Instance()->HasOpenPopup()) << "at once, wherever the player is";
    bus->Publish(CloseCurrentPopupMessage(&services));
    Wait(2);
    // This time the press lasts for the four seconds after the praise was sent. When it ends, the
    // deed is too long ago for praise inside the window, so it comes only after the window has
    // closed.
    doSomething();
    bus->Publish(praise);
    Wait(4);
    application.GetInput().Release({5, 300});
    Wait(1);
    EXPECT_FALSE(PopupManager::Instance()->HasOpenPopup());
    navigator.CloseCurrentWindow();
    Wait(3);
    EXPECT_TRUE(PopupManager::Instance()->HasOpenPopup());
}

TEST_F(NavigatorTest, PraisesWhatWasReachedOnAVisitInTheWindowThatFollowsIt) {
    bus->Publish(HideLoadingScreenMessage(&services));
    // The window opens before the loading screen goes in the first round and after it in the
    // second; the praise has to find its way into the window in both orders.
    for (const bool isSlow : {false, true}) {
        // False means that the player is away from their own park. The level is reached there and
        // waits 12 seconds for the return.
        bus->Publish(ParkSwitchedMessage(&services, false));
        auto level = ShowTextMessage(&services, "level", "", "");
        level.Config.Data->Priority = PopupPriority::PriorityLevelup;
        level.Config.Data->IsPraise = true;
        bus->Publish(level);
        Wait(12);
        bus->Publish(ParkSwitchedMessage(&services, true));
        if (!isSlow) Show<FirstTestWindow>();
        bus->Publish(HideLoadingScreenMessage(&services));
        if (isSlow) Show<FirstTestWindow>();
        Wait(3);
        EXPECT_TRUE(PopupManager::Instance()->HasOpenPopup()) << isSlow;
        bus->Publish(CloseCurrentPopupMessage(&services));
        // Without closing the window, the second round would start with the first one's still
        // open.
        navigator.CloseCurrentWindow();
        Wait(1);
    }
}

TEST_F(NavigatorTest, PraisesInTheNextWindowWhatAnAnswerHasForestalled) {
    Wait(12);  // In the game.
    bus->Publish(PraiseBanner(&services, {.Title = "goal"}));
    // After 0.3 seconds the error takes the banner's turn. The goal must not be lost by that, and
    // it may appear inside the window once the error is closed.
    Wait(0.3);
    bus->Publish(ShowErrorMessage(&services, "an answer"));
    Show<FirstTestWindow>();
    bus->Publish(CloseCurrentPopupMessage(&services));
    Wait(3);
    EXPECT_TRUE(Shows("BannerNotification"));
}

TEST_F(NavigatorTest, TellsOfABirthBeforeItsTrophyHoweverLongAWindowWasOpen) {
    Wait(40);  // The player has heard what happened before they came.
    Show<FirstTestWindow>();
    auto birth = ShowTextMessage(&services, "", "birth", "");
    birth.Config.Data->Priority = PopupPriority::PriorityBreeding;
    birth.Config.Data->ShowFireworks = true;
    bus->Publish(birth);
    bus->Publish(PraiseBanner(&services, {.Title = "trophy"}));
    // The trophy could have been told in the meantime, but it belongs to the birth: two seconds
    // after closing the birth has its banner, and the trophy follows within the next 13.
    Wait(15);
    navigator.CloseCurrentWindow();
    Wait(2);
    EXPECT_TRUE(Shows("TeaserBanner"));
    EXPECT_FALSE(Shows("BannerNotification"));
    Wait(13);  // Nobody cuts it short.
    EXPECT_TRUE(Shows("BannerNotification"));
}

TEST_F(NavigatorTest, TakesNoTapThatWasOnItsWayWhenItOpened) {
    // Opens the window, taps its close button after the given time, and tells whether it has
    // survived the tap.
    const auto isOpenAfterTap = [this](double seconds) {
        bus->Publish(OpenWindow<FirstTestWindow>(&services));
        Wait(seconds);
        Tap(*Find("FirstTestWindow")->FindBelow("CloseButton"));
        Wait(0.5);
        return Navigator::IsWindowOpen();
    };
    EXPECT_TRUE(isOpenAfterTap(0.2));
    // The early tap was ignored, so the window has to be closed by hand before the second try.
    navigator.CloseCurrentWindow();
    Wait(0.5);
    EXPECT_FALSE(isOpenAfterTap(0.6));
}

TEST_F(NavigatorTest, LetsWindowsThatNobodyHasWrittenBe) {
    // A local class without a body: like UnbuiltWindow it exists as a name alone, and asking for
    // it must leave neither a window nor an overlay behind.
    class UnwrittenWindow;
    Show<UnwrittenWindow>();
    EXPECT_FALSE(Navigator::IsWindowOpen());
    EXPECT_FALSE(navigator.IsOverlayShown());
}

TEST_F(NavigatorTest, WhoeverWantsToLookOpensByName) {
    OpenView(*bus, "StandardNotification");
    Wait(0.5);
    EXPECT_EQ(Read("TextLabel"), "loading_screen_tipp_1");
    OpenView(*bus, "Gallery");
    EXPECT_TRUE(Shows("Gallery"));
    // The misspelling is intended: an unknown name has to throw rather than open nothing without a
    // word.
    EXPECT_THROW(OpenView(*bus, "Galery"), std::runtime_error);
}

}  // namespace
}  // namespace Verantis::Core
