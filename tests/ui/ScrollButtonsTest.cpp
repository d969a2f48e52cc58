/*
 * Checks the column of event buttons at the edge of the screen, and the scroll view with fading
 * edges. The tests build a column from a layout of their own, change it by tapping arrows, hiding
 * buttons or marking one as waiting, and let time pass before they look at offsets, order and
 * visibility. Room for three buttons is the measure throughout: a fourth makes the column scroll,
 * and back at three it stands still.
 */
#include "core/ICoroutineStarter.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/ScrollView.h"
#include "tests/ui/ScreenTest.h"
#include "ui/hud/LiveButton.h"

namespace Verantis::Core {
namespace {

TEST_F(ScreenTest, EventButtonsScrollWhenThereAreMoreThanThree) {
    Show<Engine::Widget>(R"(<Stack><ScrollButtons align="left">
        <MenuButton name="Sale" icon="icon_sale" text="Sale"/><MenuButton icon="icon_event" text="Event"/>
        <MenuButton icon="icon_crown" text="Challenge"/><MenuButton icon="icon_gift" text="Gift"/>
        <MenuButton name="Video" icon="icon_video" text="Video"/>
    </ScrollButtons></Stack>)");
    auto& view = Engine::Need(Find("View")->Get<Engine::ScrollView>());
    EXPECT_TRUE(Shows("Background"));
    // The largest offset the view can take; above zero there is something to scroll to.
    const float whole = view.Farthest().y;
    EXPECT_GT(whole, 0);
    Tap(*Find("DownButton"));
    Wait(1);
    // Five buttons with room for three leave two beyond the edge, so one tap moves by one button,
    // half of the whole way.
    EXPECT_NEAR(view.Offset().y, whole / 2, 1);
    // 0.4 of the way is 0.8 of a button. The next tap has to end at two whole buttons and not at
    // 1.8, so that no button stays cut off.
    view.SetOffset({0, whole * 0.4F});  // As a finger leaves it.
    Tap(*Find("DownButton"));
    Wait(1);
    EXPECT_NEAR(view.Offset().y, whole, 1);
    EXPECT_FALSE(Find("DownButton")->Get<Engine::Button>()->Usable());
    EXPECT_TRUE(Find("UpButton")->Get<Engine::Button>()->Usable());

    // Four buttons are left, still one too many. Without Video there are three, and arrows and
    // background go.
    Find("Sale")->SetActive(false);
    Wait(0.1);
    EXPECT_TRUE(Shows("DownButton"));
    Find("Video")->SetActive(false);
    Wait(0.1);
    EXPECT_FALSE(Shows("DownButton"));
    EXPECT_FALSE(Shows("Background"));
    EXPECT_FALSE(view.CanMove());
}

TEST_F(ScreenTest, ThePlayerSeesEachButtonThatComesUpBeforeItTakesTaps) {
    // Lends the scene's root as the place where coroutines run. It is registered before the layout
    // is built, so that the buttons can find it.
    struct Starter : Engine::Component, ICoroutineStarter {
        Engine::TaskHandle StartCoroutine(Engine::Task task) override { return Start(std::move(task)); }
    };
    services.RegisterInstance<ICoroutineStarter>(&application.Scene.Root().Add<Starter>());
    Show<Engine::Widget>(R"(<Stack><ScrollButtons align="left">
        <MenuButton name="Sale" icon="icon_sale" text="Sale"/>
        <MenuButton name="Video" active="false" icon="icon_video" text="Video"/>
    </ScrollButtons></Stack>)");
    const auto& video = Engine::Need(Find("Video")->GetBelow<Engine::Button>(true));
    Wait(0.5);
    // The wait before taps are taken counts from here: after half a second the button still has no
    // hit box, after a whole one it has. The time that passed while it was hidden does not help
    // it.
    Find("Video")->SetActive(true);
    Wait(0.5);
    EXPECT_FALSE(video.HitBox) << "It came later than the other one.";
    Wait(0.5);
    EXPECT_TRUE(video.HitBox);
}

// Makes SetWaits public, so that a test can set the state by hand.
class WaitingButton : public LiveButtonBase {
public:
    using LiveButtonBase::SetWaits;
};
// Makes the type known to the layouts under its name; the WaitingButton tags below depend on it.
static const Engine::Views<WaitingButton> knownWaitingButton;

TEST_F(ScreenTest, WhatWaitsForThePlayerComesIntoView) {
    Show<Engine::Widget>(R"(<Stack><ScrollButtons align="left">
        <MenuButton name="Event" icon="icon_event" text="Event"/>
        <WaitingButton name="Tree"><MenuButton icon="icon_gift" text="Tree"/></WaitingButton>
        <MenuButton name="Sale" icon="icon_sale" text="Sale"/>
        <WaitingButton name="Door"><MenuButton icon="icon_calendar" text="Calendar"/></WaitingButton>
    </ScrollButtons></Stack>)");
    // Heights grow upwards, so falling values mean that the names stand from top to bottom. The
    // short wait lets the column arrange itself first.
    const auto inOrder = [&](std::vector<std::string> names) {
        Wait(0.1);
        return std::ranges::is_sorted(names, std::greater(),
                                      [&](const auto& name) { return Find(name)->Position().y; });
    };
    Find("Tree")->Get<WaitingButton>()->SetWaits(true);
    EXPECT_TRUE(inOrder({"Event", "Tree", "Sale", "Door"})) << "It can be seen where it is.";
    // Door is fourth and out of sight, so it moves up to the third place and Sale has to go down.
    // Once Event is gone three are left, and they return to the order of the layout.
    Find("Door")->Get<WaitingButton>()->SetWaits(true);
    EXPECT_TRUE(inOrder({"Event", "Tree", "Door", "Sale"}));
    Find("Event")->SetActive(false);
    EXPECT_TRUE(inOrder({"Tree", "Sale", "Door"})) << "There is room for all.";
}

TEST_F(ScreenTest, ScrollViewsHintAtWhatLiesBeyondTheirEdges) {
    // 300 of content in a window of 200 leaves 100 to scroll, so an offset of 50 has something
    // hidden on both sides.
    Show<Engine::Widget>(R"(<Stack><FadingScrollView align="top left" width="100" height="200">
        <Column><Space height="150"/><Space name="Rest" height="150"/></Column>
    </FadingScrollView></Stack>)");
    auto& view = Engine::Need(Engine::Need(Find("ArrowUp")->Parent()).GetBelow<Engine::ScrollView>());
    // Half a second lets the fades finish. The names are joined in a fixed order, so one
    // comparison covers what shows and what does not.
    const auto hints = [&] {
        Wait(0.5);
        std::string shown;
        for (const char* name : {"UpperFade", "ArrowUp", "LowerFade", "ArrowDown"}) {
            if (Find(name)->Get<Engine::Widget>()->Alpha() > 0) shown += std::string(name) + " ";
        }
        return shown;
    };
    EXPECT_EQ(hints(), "LowerFade ArrowDown ");
    view.SetOffset({0, 50});
    EXPECT_EQ(hints(), "UpperFade ArrowUp LowerFade ArrowDown ");
    view.SetOffset(view.Farthest());
    EXPECT_EQ(hints(), "UpperFade ArrowUp ");
    // The remaining 150 fit into 200, so nothing is hidden on either side, although the view stood
    // at its end before.
    Find("Rest")->SetActive(false);
    EXPECT_EQ(hints(), "");
}

}  // namespace
}  // namespace Verantis::Core
