/*
 * Checks how buttons, sliders, lists, images and dragged items react to a simulated pointer and
 * keyboard. Each test puts its widgets into the scene, connects lambdas that record what the
 * widgets report, plays some input and compares the record with what it expects. Frames run
 * between a change and its check wherever layout or input has to catch up first.
 */
#include <algorithm>

#include "engine/widgets/DragDropItem.h"
#include "engine/widgets/DropDown.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/PlayAnimation.h"
#include "engine/widgets/ScrollView.h"
#include "tests/engine/widgets/InterfaceTest.h"

namespace Engine {
namespace {

class ControlsTest : public InterfaceTest {
protected:
    // T has to have Hints, as widgets do. They are set after the widget has been added, so frames
    // run before it returns and the caller finds it laid out in the middle.
    template <class T>
    T& AddCentered(const char* name, Vector2 size) {
        auto& widget = Add<T>(root, name, size);
        widget.Hints.Horizontal = widget.Hints.Vertical = Align::Center;
        Frames();
        return widget;
    }
};

TEST_F(ControlsTest, TheTopmostWidgetThatCanBeSeenTakesThePointer) {
    auto& panel = AddCentered<Panel>("panel", {200, 200});
    auto& lower = Add<Widget>(panel.Host(), "lower", {200, 200});
    // It reaches 300 to each side but just 50 up and down, while the panel and the lower widget
    // reach 100 each way. So {0, 80} misses it and hits the lower one, and {250, 0} hits it
    // outside of the panel.
    auto& upper = Add<Widget>(panel.Host(), "upper", {600, 100});
    lower.HitBox = upper.HitBox = true;
    const auto hit = [&](Vector2 offset) {
        Frames();
        const SceneObject* found = interface.ObjectAt(At(panel) + offset);
        return found ? found->Name() : "";
    };
    EXPECT_EQ(hit({}), "upper");
    EXPECT_EQ(hit({0, 80}), "lower");
    EXPECT_EQ(hit({250, 0}), "upper");
    upper.Host().SetLocalScale({0, 0, 1});
    EXPECT_EQ(hit({}), "lower") << "the upper one is yet to grow";
    upper.Host().SetLocalScale({1, 1, 1});
    // Clipping holds for the pointer too: {250, 0} is 150 beyond the edge of the panel and now
    // hits nothing.
    panel.Clip = true;
    EXPECT_EQ(hit({250, 0}), "");
    // A widget with alpha 0 lets the pointer through to what lies below, and a panel with alpha 0
    // takes its children with it.
    upper.SetAlpha(0);
    EXPECT_EQ(hit({}), "lower");
    panel.SetAlpha(0);
    EXPECT_EQ(hit({}), "");
    panel.SetAlpha(1);
    // The upper widget is still at alpha 0, so without this hit box nothing is left to find.
    lower.HitBox = false;
    EXPECT_EQ(hit({}), "");
    lower.HitBox = true;
    panel.Host().SetActive(false);
    EXPECT_EQ(hit({}), "");
}

TEST_F(ControlsTest, APictureThatFillsItsRoomIsCutWhereItStandsOut) {
    Picture white(100, 200);
    std::ranges::fill(white.Pixels, std::byte{255});
    Sprite sprite = *Sprite::Whole(std::make_shared<Texture>("white", white));
    // The margins make the sprite count as 200 x 200 around its 100 x 200 white pixels. To cover
    // 100 x 200 it needs a scale of max(100 / 200, 200 / 200) = 1, so 50 are cut off on either
    // side, which is just the margins.
    sprite.Padding = {50, 0, 50, 0};
    auto& image = AddCentered<Image>("image", {100, 200});
    image.Fitting = Fit::Cover;
    image.SetSprite(std::make_shared<Sprite>(sprite));
    Frames();
    renderer.DrawsFrames = true;
    Frames();
    int bright = 0;
    const Picture shown = renderer.Screenshot();
    // Counts pixels by the first of their four bytes. A margin that shows or white that is cut
    // away would bring the sum below 20000.
    for (size_t pixel = 0; pixel < shown.Pixels.size(); pixel += 4) bright += shown.Pixels[pixel] == std::byte{255};
    EXPECT_EQ(bright, 100 * 200) << "the room is wide enough for all but the transparent margins";
}

TEST_F(ControlsTest, AButtonTakesNoSecondClickTooSoon) {
    auto& button = AddCentered<Button>("button", {200, 80});
    int clicks = 0;
    button.Clicked.Connect([&] { ++clicks; });
    button.ClickDelay = 0.25F;
    Click(At(button));
    Click(At(button));
    EXPECT_EQ(clicks, 1);
    // Lets the delay of 0.25 seconds run out; otherwise the third click would be dropped like the
    // second.
    Frames(8);
    Click(At(button));
    EXPECT_EQ(clicks, 2);
}

TEST_F(ControlsTest, AKeyClicksTheOnlyButtonInReachThatHasIt) {
    input.KeyPressed.Connect(&interface, &Interface::ClickByKey);
    int clicks = 0;
    // Returns the clicks that one press of Return has caused and sets the count back to 0 for the
    // next round. The second KeyDown must not click again.
    const auto clicksByKey = [&] {
        input.KeyDown(Key::Return);
        Frames();
        input.KeyDown(Key::Return);  // It is held.
        Frames();
        input.KeyUp(Key::Return);
        Frames();
        return std::exchange(clicks, 0);
    };
    const auto addButton = [&](const char* name) -> SceneObject& {
        auto& button = AddCentered<Button>(name, {200, 100});
        button.Clicked.Connect([&] { ++clicks; });
        button.Shortcut = Key::Return;
        return button.Host();
    };
    addButton("lower");
    SceneObject& upper = addButton("upper");
    EXPECT_EQ(clicksByKey(), 1) << "The lower one is covered.";
    // The buttons are 200 wide and now 300 apart, so neither covers the other. With two of them in
    // reach, the key clicks none.
    upper.SetLocalPosition({300, 0, 0});
    EXPECT_EQ(clicksByKey(), 0) << "Which one is meant?";
    upper.SetActive(false);
    EXPECT_EQ(clicksByKey(), 1);
}

TEST_F(ControlsTest, AButtonThatRepeatsCountsOnWhileItIsHeld) {
    auto& button = AddCentered<Button>("button", {200, 80});
    int clicks = 0;
    button.Clicked.Connect([&] { ++clicks; });
    button.Repeats = true;
    Click(At(button));
    EXPECT_EQ(clicks, 1);
    input.Press(At(button));
    Frames(60);
    // Taken before the release, so that the last check also fails if letting go adds one more
    // click.
    const int counted = clicks;
    EXPECT_GT(counted, 10);
    input.Release(At(button));
    Frames(30);
    EXPECT_EQ(clicks, counted) << "It stops where the player lets go.";
}

TEST_F(ControlsTest, ASliderFollowsThePointerInSteps) {
    auto& slider = AddCentered<Slider>("slider", {400, 40});
    std::vector<float> values;
    slider.Changed.Connect([&](float value) { values.push_back(value); });
    // Five steps are the values 0, 0.25, 0.5, 0.75 and 1. The click 90 right of the middle stands
    // at 290 / 400 = 0.725 and snaps to 0.75. The drag begins at 0.5, passes 0.75 and stops at 1,
    // although the pointer goes far beyond the end.
    slider.Steps = 5;
    Click(At(slider) + Vector2{90, 0});
    Drag(At(slider), {900, 0});
    slider.SetValue(1);  // It is there already.
    // Clamped to 0, which is a change and is therefore reported.
    slider.SetValue(-3);
    EXPECT_EQ(values, (std::vector{0.75F, 0.5F, 0.75F, 1.0F, 0.0F}));
}

TEST_F(ControlsTest, ADropDownOpensItsListAndClosesItAfterAChoice) {
    auto& language = AddCentered<DropDown>("language", {300, 60});
    std::vector<std::string> values;
    language.Changed.Connect([&](const std::string& value) { values.push_back(value); });
    // Filling the list picks the first item and reports it, hence "English" in the expected
    // values. The listener has to be connected before.
    language.SetItems({"English", "German", "French"});
    Click(At(language));
    EXPECT_TRUE(language.IsOpen());
    Frames();
    Click(At(*scene.Find("German")->Get<Button>()));
    EXPECT_FALSE(language.IsOpen());
    // This is the value already, so it is not reported again.
    language.SetValue("German");
    EXPECT_EQ(values, (std::vector<std::string>{"English", "German"}));
    Click(At(language));
    Click({5, 5});
    EXPECT_FALSE(language.IsOpen());
}

// Takes only drags upwards.
struct Card : DragDropItem {
    // y grows upwards, so the pointer has to be above the point where it was pressed.
    bool WantsDrag(const PointerState& state) override { return state.Position.y > state.Pressed.y; }
};

TEST_F(ControlsTest, AnItemIsCarriedAndDroppedOnWhatLiesBelow) {
    auto& place = AddCentered<Stack>("place", {800, 800});
    auto& slot = Add<Widget>(place.Host(), "slot", {800, 800});
    slot.HitBox = true;
    auto& item = Add<Widget>(place.Host(), "item", {100, 100});
    item.HitBox = true;
    item.Hints.Floating = true;
    auto& card = item.Host().Add<Card>();
    SceneObject* surface = nullptr;
    card.Dropped.Connect([&](SceneObject* found) { surface = found; });
    Frames();

    Drag(At(item), {0, -100});
    Release();
    EXPECT_EQ(item.Host().LocalPosition().y, 0);
    EXPECT_EQ(surface, nullptr);

    Drag(At(item), {30, 200});
    EXPECT_NEAR(item.Host().LocalPosition().y, 200, 0.1);
    Release();
    // The item has a hit box and lies under the pointer itself, yet the drop finds the slot. A
    // carried item must not get in the way of that search, and its hit box has to be on again
    // afterwards.
    EXPECT_EQ(surface, &slot.Host());
    EXPECT_TRUE(item.HitBox);
}

TEST_F(ControlsTest, ACarriedItemCanBeHandedOverToThePark) {
    auto& item = AddCentered<Widget>("item", {100, 100});
    item.HitBox = true;
    auto& card = item.Host().Add<Card>();
    auto& park = scene.Add("park").Add<PointerEvents>();
    float moved = 0;
    bool ended = false, dropped = false;
    park.Dragged.Connect([&](const PointerState&, Vector2 movement) { moved += movement.y; });
    park.DragEnded.Connect([&](const PointerState&) { ended = true; });
    card.Dropped.Connect([&](SceneObject*) { dropped = true; });
    Drag(At(item), {0, 100});
    // From here on the park gets the drag. The 100 before do not count in moved, just the 50 that
    // follow, and the end goes to the park instead of becoming a drop.
    card.HandOver(park);
    input.Move(input.Main().Position + Vector2{0, 50});
    Frames();
    Release();
    EXPECT_FLOAT_EQ(moved, 50);
    EXPECT_TRUE(ended && !dropped && !card.Carried() && item.HitBox);
}

TEST_F(ControlsTest, APopupOpensAndClosesWhileTheGameIsPaused) {
    auto& popup = AddCentered<Widget>("popup", {100, 100});
    auto& animation = popup.Host().Add<PlayAnimation>();
    int finished = 0;
    animation.Finished.Connect([&] { ++finished; });
    // The animation has to run on time that the time scale does not touch, or it would never
    // finish here.
    clock.SetTimeScale(0);
    animation.Play();
    // Play sets the first state at once, so the popup cannot flash up before the first frame.
    EXPECT_EQ(popup.Alpha(), 0);
    Frames(20);
    EXPECT_EQ(finished, 1);
    EXPECT_FLOAT_EQ(popup.Alpha(), 1);
    EXPECT_FLOAT_EQ(popup.Host().LocalScale().x, 1);
    animation.Play(false);
    Frames(20);
    EXPECT_EQ(finished, 2);
    EXPECT_EQ(popup.Alpha(), 0);
}

}  // namespace
}  // namespace Engine
