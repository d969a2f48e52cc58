/*
 * Turns the pages of a view by finger, code and wheel, and checks which page is open, how far its
 * object is from the middle and how often an object was filled. The view has three objects for ten
 * pages, so they are filled again and again; the handler of Filled notes the latest page of each
 * by its name. Most tests let 40 frames pass after a turn, so that the sliding has ended before
 * they measure.
 */
#include "engine/widgets/PageView.h"

#include "tests/engine/widgets/InterfaceTest.h"

namespace Engine {
namespace {

class PageViewTest : public InterfaceTest {
protected:
    void SetUp() override {
        view.SetSize({500, 300});
        view.Hints.Horizontal = view.Hints.Vertical = Align::Center;
        for (const char* name : {"a", "b", "c"}) Add<Widget>(view.Host(), name);
        // Connected before the pages are set, so that the first fills are counted, too.
        view.Filled.Connect([this](SceneObject& object, int page) {
            shows[object.Name()] = page;
            ++fills;
        });
        Frames();
        view.SetPages(10, 0);
        Frames();
    }
    // Where the object of the open page lies, seen from the middle of the view.
    float OffCenter() const { return At(*view.Shown()->Get<Widget>()).x - At(view).x; }

    PageView& view = Add<PageView>(root, "view");
    std::map<std::string, int> shows;  // By object.
    int fills = 0;
};

TEST_F(PageViewTest, AFewObjectsShowManyPages) {
    // Page 0 is open and page 1 waits beside it.
    EXPECT_EQ(fills, 2);  // There is none before the first.
    for (int page = 1; page <= 9; ++page) {
        Drag(At(view), {-400, 0});
        Release();
        Frames(40);
        EXPECT_EQ(view.Page(), page);
        EXPECT_EQ(shows[view.Shown()->Name()], page);
        EXPECT_NEAR(OffCenter(), 0, 0.5);
    }
    // Two fills at the start and one each for pages 2 to 9. Going back to an object that still
    // shows its page must not fill it again.
    EXPECT_EQ(fills, 10) << "each page is filled once on the way";
    Drag(At(view), {-400, 0});
    EXPECT_NEAR(OffCenter(), -200, 1) << "beyond the end it follows with half of the way";
    Release();
    Frames(40);
    EXPECT_EQ(view.Page(), 9);
    EXPECT_NEAR(OffCenter(), 0, 0.5);
}

// How far the finger goes in how many frames, and which page is open then.
TEST_F(PageViewTest, AShortFlickTurnsThePage) {
    // At 30 frames a second, 60 units in 8 frames are 225 units a second, and in 20 frames 90. The
    // last case is as slow as to be held still at its end, but 300 units are more than half of the
    // view's 500.
    const struct {
        const char* what;
        Vector2 way;
        int frames;
        int page;
    } cases[]{{"a flick", {-60, 0}, 8, 6},
              {"back", {60, 0}, 8, 4},
              {"too slow", {-60, 0}, 20, 5},
              {"downwards", {-60, 90}, 8, 5},
              {"far but slow", {-300, 0}, 20, 6}};
    for (const auto& [what, way, frames, page] : cases) {
        // Each case starts from page 5, whatever the one before has left.
        view.SetPages(10, 5);
        Drag(At(view), way, frames);
        if (frames > 15) Frames(10);  // Held still: its speed no longer counts.
        Release();
        Frames(40);
        EXPECT_EQ(view.Page(), page) << what;
        EXPECT_NEAR(OffCenter(), 0, 0.5) << what;
    }
}

TEST_F(PageViewTest, HiddenOnItsWayItComesBackWithThePage) {
    view.TurnTo(2);
    Frames();
    view.SetShown(false);
    Frames();
    view.SetShown(true);
    Frames();
    EXPECT_TRUE(view.Shown()->Active());
    EXPECT_EQ(shows[view.Shown()->Name()], 2);
    EXPECT_NEAR(OffCenter(), 0, 0.5);
}

TEST_F(PageViewTest, StaysUnderTheFingerWhenItIsFilledAnew) {
    Drag(At(view), {-200, 0});
    // The number of pages changes while the finger is down; the page must not jump back to the
    // middle.
    view.SetPages(12, view.Page());
    Frames();
    EXPECT_NEAR(OffCenter(), -200, 1);
}

TEST_F(PageViewTest, TurnsByCodeAndWheelWithinItsPages) {
    int turned = 0;
    view.Turned.Connect([&] { ++turned; });
    fills = 0;
    view.TurnTo(8);
    EXPECT_EQ(view.Page(), 8);
    Frames(40);
    // Passing through all pages from 0 to 8 would fill at least seven more.
    EXPECT_LE(fills, 4) << "of a long way only the end is shown";
    EXPECT_NEAR(OffCenter(), 0, 0.5);
    view.TurnTo(99);
    EXPECT_EQ(view.Page(), 9);
    Frames(40);
    input.Scroll(At(view), 1);
    Frames();
    input.Scroll(At(view), -1);  // Too early: it is still sliding.
    Frames(40);
    EXPECT_EQ(view.Page(), 8);
    // To page 8, to page 9 (99 is cut to the last one) and by the first wheel step back to 8. The
    // wheel step that came too early doesn't count.
    EXPECT_EQ(turned, 3);
    view.SetPages(0, 4);
    // Without pages the wish for page 4 gives 0, and there is no object to show.
    EXPECT_EQ(view.Page(), 0);
    EXPECT_EQ(view.Shown(), nullptr);
}

}  // namespace
}  // namespace Engine
