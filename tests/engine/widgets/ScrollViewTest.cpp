/*
 * Scrolls a column of buttons by finger, wheel, bar and code, and reads the result from the offset
 * and from where the buttons lie on the screen. The content is 2000 units high and the view 500,
 * so the offset goes from 0 at the top to 1500 at the end. On the screen y grows upwards: a finger
 * that moves up raises the offset.
 */
#include "engine/widgets/ScrollView.h"

#include "engine/widgets/Button.h"
#include "engine/widgets/Flow.h"
#include "tests/engine/widgets/InterfaceTest.h"

namespace Engine {
namespace {

// Twenty buttons of 100 units in a view of 500.
class ScrollViewTest : public InterfaceTest {
protected:
    void SetUp() override {
        view.SetSize({400, 500});
        view.Hints.Horizontal = view.Hints.Vertical = Align::Center;
        bar.Hints.Width = 20;
        for (int index = 0; index < 20; ++index) {
            auto& entry = Add<Button>(list.Host(), "entry", {300, 100});
            entry.Clicked.Connect([this, index] { clicked = index; });
            entries.push_back(&entry);
        }
        Frames();
    }
    // The view comes first, as the list and the bar are put into its host.
    ScrollView& view = Add<ScrollView>(root, "view");
    Column& list = Add<Column>(view.Host(), "list");
    ScrollBar& bar = Add<ScrollBar>(view.Host(), "bar");
    std::vector<Button*> entries;
    int clicked = -1;
};

TEST_F(ScrollViewTest, ADragMovesTheContentWithTheFingerAndIsNoClick) {
    Drag(At(*entries[3]), {0, 150});
    EXPECT_NEAR(view.Offset().y, 150, 0.5);
    // The middle of entry 3 is 350 units below the top of the content and that of the view 250, so
    // it starts at -100 and ends at 50.
    EXPECT_NEAR(At(*entries[3]).y - At(view).y, -100 + 150, 0.5);
    Release();
    EXPECT_EQ(clicked, -1);
    Frames(100);
    Click(At(view));
    // At an offset of 150 or more, the middle of the view is at least 400 units down the content,
    // so none of the first three entries can be hit.
    EXPECT_GE(clicked, 3);
}

TEST_F(ScrollViewTest, CoastsAlikeAtAnyFrameRateUntilAFingerStopsIt) {
    std::vector<float> ends;
    for (const int rate : {20, 100}) {
        view.SetOffset({});
        Vector2 finger = At(view);
        input.Press(finger);
        // Both rates move the finger 200 units in a fifth of a second: 4 steps of 50 or 20 steps
        // of 10. What goes beyond 200 is coasting.
        for (int step = 0; step < rate / 5; ++step) {
            finger.y += 1000.0F / static_cast<float>(rate);
            input.Move(finger);
            Frames(1, 1.0 / rate);
        }
        input.Release(input.Main().Position);
        Frames(rate * 3, 1.0 / rate);
        ends.push_back(view.Offset().y);
    }
    EXPECT_GT(ends[0], 300);
    EXPECT_NEAR(ends[0], ends[1], 30);

    view.Scroll(-3);
    Frames(3);
    input.Press(At(view));
    Frames();
    const float held = view.Offset().y;
    Frames(5);
    EXPECT_EQ(view.Offset().y, held);
}

TEST_F(ScrollViewTest, SpringsBackFromBeyondItsEnds) {
    // Beyond the end the content follows with about half of the way: 200 units give about -100.
    Drag(At(view), {0, -200});
    EXPECT_LT(view.Offset().y, -80);
    EXPECT_GT(view.Offset().y, -120);
    Release();
    Frames(60);
    EXPECT_EQ(view.Offset().y, 0);
    view.StaysInside = false;
    Drag(At(view), {0, -200});
    Frames(10);
    Release();
    Frames(60);
    EXPECT_LE(view.Offset().y, -190);
}

TEST_F(ScrollViewTest, TheBarShowsThePlaceAndMovesTheView) {
    // 500 of 2000 units can be seen. The value is the offset's share of 1500, so 750 gives 0.5.
    EXPECT_NEAR(bar.Part(), 0.25, 1e-3);
    view.SetOffset({0, 750});
    EXPECT_NEAR(bar.Value(), 0.5, 1e-3);
    bar.SetValue(1);
    EXPECT_NEAR(view.Offset().y, 1500, 0.1);
    view.SetOffset({0, 9999});
    EXPECT_NEAR(view.Offset().y, 1500, 0.1);
    Drag(At(bar) - Vector2{0, 200}, {0, 600});  // The thumb is at the lower end.
    EXPECT_EQ(view.Offset().y, 0);
}

TEST_F(ScrollViewTest, ScrollsToItemsAndTellsWhenItHasArrived) {
    int finished = 0;
    view.Finished.Connect([&] { ++finished; });
    view.ScrollTo(entries[9]->Host());
    Frames(60);
    // Entry 9 ends at 1000, so 500 is the smallest offset that shows all of it. Entry 7, from 700
    // to 800, is then in view, and nothing moves.
    EXPECT_NEAR(view.Offset().y, 500, 0.1);
    view.ScrollTo(entries[7]->Host());  // Can be seen already.
    Frames(60);
    EXPECT_NEAR(view.Offset().y, 500, 0.1);
    view.ScrollTo(view.OffsetToCenter(entries[10]->Host()));
    Frames(60);
    EXPECT_NEAR(At(*entries[10]).y, At(view).y, 1);
    // The second call counts as well: Finished is raised even if there was no way to go.
    EXPECT_EQ(finished, 3);
}

TEST_F(ScrollViewTest, ContentThatFitsStaysAndTheDragIsForOthers) {
    // Three entries remain, 300 units in a view of 500.
    for (size_t index = 3; index < entries.size(); ++index) entries[index]->Host().SetActive(false);
    view.SetOffset({0, 700});
    Frames();
    EXPECT_FALSE(view.CanMove());
    EXPECT_EQ(view.Offset().y, 0);
    Drag(At(view), {0, 100});
    EXPECT_FALSE(view.Dragged());
}

TEST_F(ScrollViewTest, IsHighEnoughForWhatWrapsBesideTheBar) {
    auto& other = Add<ScrollView>(root, "other");
    other.Hints.Horizontal = other.Hints.Vertical = Align::Center;
    other.Hints.Width = 300;
    auto& flow = Add<Flow>(other.Host(), "flow");
    Add<ScrollBar>(other.Host(), "bar").Hints.Width = 20;
    // Beside the bar 280 of the 300 units are left, too few for two buttons of 150. They wrap into
    // two rows, and the view must take the height of both, or its content could be scrolled.
    for (const char* name : {"left", "right"}) Add<Button>(flow.Host(), name, {150, 100});
    Frames();
    EXPECT_FALSE(other.CanMove());
}

}  // namespace
}  // namespace Engine
