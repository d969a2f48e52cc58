/*
 * Checks the texts that float over the park and the menus that stay beside a point of it. Messages
 * on the bus name a text or a countdown and a cell; the manager shows them or makes them wait
 * until their neighbourhood is free. The tests let time pass with Wait and then read the labels
 * found below the manager. Positions are local to the manager's widget, whose middle is the
 * origin, so its top lies at half its height. The fixture supplies the park camera that turns
 * cells into places on the screen.
 */
#include "park/view/effects/FloatingTexts.h"

#include <gmock/gmock.h>

#include "core/Initializer.h"
#include "core/ParkSwitchedMessage.h"
#include "park/view/effects/ScrollingTextManager.h"
#include "tests/ui/ScreenTest.h"

using namespace Engine;
using namespace Verantis::Core;
using testing::ElementsAre;
using testing::IsEmpty;

class FloatingTextsTest : public ScreenTest {
protected:
    FloatingTextsTest() {
        SceneObject& eye = application.Scene.Add("ParkCamera");
        eye.SetLocalRotation(Quaternion::Euler({30, -45, 0}));
        // Moves the camera 50 back along its own line of sight, so that it looks at the park's
        // origin from that distance. The rotation must be set before, because the direction is
        // derived from it.
        eye.SetPosition(eye.ToWorld().Direction({0, 0, -50}));
        eye.Add<Camera>().SetSize(12);  // 45 units for each of the park.
    }
    void Publish(const std::string& text, Verantis::Pavilo::Cell cell) {
        bus->Publish(ShowScrollingMessageMessage(&services, text, {1, 1, 1, 1}, cell));
    }
    // From below the park: the newest last.
    std::vector<std::string> Texts() const {
        std::vector<std::string> texts;
        for (const auto* text : Shown()) texts.push_back(text->Host().GetBelow<Label>()->Text());
        return texts;
    }
    std::vector<ScrollingTextBehavior*> Shown() const {
        return Find("ScrollingTextManager")->GetAllBelow<ScrollingTextBehavior>();
    }
};

TEST_F(FloatingTextsTest, ComeOneAfterTheOtherOverNeighboursAndFade) {
    // The first three cells are close together and take turns, while {-9, -6} is far enough away
    // to be served at once.
    for (const char* text : {"Too close", "to the"}) Publish(text, {2, 1});
    Publish("path", {-3, -2});
    Publish("+ 25", {-9, -6});
    Wait(0.1);
    EXPECT_THAT(Texts(), ElementsAre("Too close", "+ 25"));
    const SceneObject& first = Shown().front()->Host();
    const float begin = first.LocalPosition().y;
    Wait(0.5);
    // 0.6 seconds in, the second text of the neighbourhood has had its turn; the third follows by
    // 1.5 seconds.
    EXPECT_THAT(Texts(), ElementsAre("Too close", "+ 25", "to the"));
    Wait(0.9);
    EXPECT_EQ(Texts().size(), 4U);
    // The first text is still among the four shown, so the reference to its object is valid here.
    // It is not used after the next wait.
    EXPECT_GT(first.LocalPosition().y, begin + 80);
    Wait(1.7);
    // At 3.2 seconds the two that came first have faded, and those that had to wait are still
    // there.
    EXPECT_THAT(Texts(), ElementsAre("to the", "path"));
}

TEST_F(FloatingTextsTest, RiseAboveTheCardsFromWhatLiesBelowThem) {
    Publish("first", {11, 11});
    Publish("second", {11, 11});
    Wait(0.7);
    const float edge = Find("ScrollingTextManager")->Get<Widget>()->LocalArea().y;
    const float second = Shown().at(1)->Host().LocalPosition().y;
    // The cell lies low on the screen, yet the text keeps at least 250 above the lower edge.
    EXPECT_GT(second, edge + 250);
    // The first has had a head start and must stay above the second, or they would cover each
    // other.
    EXPECT_GT(Shown().front()->Host().LocalPosition().y, second + 20);
}

TEST_F(FloatingTextsTest, StandClearOfTheButtonsAtTheEdges) {
    // Three cells near different edges, far enough apart for their texts to appear together.
    for (const Verantis::Pavilo::Cell cell : {Verantis::Pavilo::Cell{-9, -9}, {14, -14}, {-14, 14}}) {
        Publish("words", cell);
    }
    Wait(0.1);
    const Rectangle screen = Find("ScrollingTextManager")->Get<Widget>()->LocalArea();
    EXPECT_THAT(Shown(), testing::SizeIs(3));
    for (const auto* text : Shown()) {
        const Vector3 place = text->Host().LocalPosition();
        EXPECT_GT(place.x, screen.x + 290);
        EXPECT_LT(place.x, screen.Right() - 290);
        EXPECT_LT(place.y, screen.Top() - 120);
    }
    // A cell far out of view is not pulled back to the edge: its text stays above the top of the
    // screen.
    Publish("elsewhere", {60, 60});
    Wait(0.1);
    EXPECT_GT(Shown().back()->Host().LocalPosition().y, screen.Top()) << "Nobody sees what it is about.";
}

TEST_F(FloatingTextsTest, CountdownsStayUntilTheirTimeIsOver) {
    // The time left is rounded up: after 0.1 seconds 4.9 are left and shown as 5s, after 4.1
    // seconds 0.9 are left and shown as 1s.
    const auto timer = std::make_shared<TimerProvider>(5, Verantis::Pavilo::Cell{0, 0}, "sanduhr", 25);
    bool ended = false;
    // Kill is a signal that the countdown raises when its time is over; another test raises it by
    // hand to end one early.
    timer->Kill.Connect([&] { ended = true; });
    bus->Publish(ShowScrollingMessageMessage(&services, timer, {1, 1, 1, 1}, {}, 0, -1, {0, 30}));
    Wait(0.1);
    EXPECT_THAT(Texts(), ElementsAre("5s"));
    bus->Publish(ParkSwitchedMessage(&services, false));
    // Leaving the park takes the text away at once, without a step in between. The countdown
    // itself goes on and is shown again after the return.
    EXPECT_THAT(Texts(), IsEmpty());
    bus->Publish(ParkSwitchedMessage(&services, true));
    Wait(4);
    EXPECT_THAT(Texts(), ElementsAre("1s"));
    Wait(1.1);
    EXPECT_THAT(Texts(), IsEmpty());
    EXPECT_TRUE(ended);
}

TEST_F(FloatingTextsTest, NeverComeWhenTheyAreOverBeforeTheirTurn) {
    const auto timer = std::make_shared<TimerProvider>(5, Verantis::Pavilo::Cell{0, 0}, "sanduhr", 25);
    Publish("first", {0, 0});
    bus->Publish(ShowScrollingMessageMessage(&services, timer, {1, 1, 1, 1}, {}, 0, -1, {0, 30}));
    Wait(0.1);
    timer->Kill();
    // Long enough for a second text at the same cell to have had its turn, so its absence is due
    // to Kill.
    Wait(1);
    EXPECT_THAT(Texts(), ElementsAre("first"));
}

TEST_F(FloatingTextsTest, GoWithThePlayer) {
    const auto timer = std::make_shared<TimerProvider>(5, Verantis::Pavilo::Cell{0, 0}, "sanduhr", 25);
    bus->Publish(ShowScrollingMessageMessage(&services, timer, {1, 1, 1, 1}, {}, 0, -1, {0, 30}));
    Wait(0.1);
    // One text is on display and one is waiting when the player goes. Neither may be there
    // afterwards, so the queue has to be emptied too.
    Publish("one more", {0, 0});
    bus->Publish(DeInitializeApplicationMessage(&services));
    Wait(1);
    EXPECT_THAT(Texts(), IsEmpty());
}

TEST_F(FloatingTextsTest, StayBesideTheirPointOnTheScreen) {
    // Stands beside a fixed point of the world, with its offset and border given by the test.
    class Menu : public MoveToGameObject {
    public:
        Menu(Vector3 point, Vector2 offset, float border = 0) : point(point), offset(offset) {
            DoKeepInBounds = true;
            BoundsBorder = {0, border};
        }
        std::optional<Vector3> GetWorldPosition() const override { return point; }

    protected:
        Vector2 GetScreenSpaceOffset() const override { return offset; }

    private:
        Vector3 point;
        Vector2 offset;
    };
    SceneObject& screen = *Find("ScrollingTextManager");
    const Camera& eye = *Camera::Watching(Layer::Park);
    const Vector2 size = screen.Get<Widget>()->Size();
    struct Case {
        Vector2 viewport, place;  // The place counts from the point.
    };
    // The menu is 160 by 80 and placed by its middle, so at an offset of 100 it reaches 180 to the
    // right of its point. Where that does not fit, the offset changes its sign, separately for
    // each axis: {100, 50} becomes {-100, -50} in the corner.
    for (const Case& place : {Case{{0.5F, 0.5F}, {100, 50}}, Case{{0.99F, 0.5F}, {-100, 50}},
                              Case{{0.5F, 0.99F}, {100, -50}}, Case{{0.99F, 0.99F}, {-100, -50}}}) {
        SceneObject& object = screen.AddChild("menu");
        object.Add<Widget>().SetSize({160, 80});
        object.Add<Menu>(eye.ViewportToWorld({place.viewport.x, place.viewport.y, 50}), Vector2{100, 50});
        Wait(0.1);
        EXPECT_NEAR(object.LocalPosition().x, (place.viewport.x - 0.5F) * size.x + place.place.x, 0.1F);
        EXPECT_NEAR(object.LocalPosition().y, (place.viewport.y - 0.5F) * size.y + place.place.y, 0.1F);
    }
    SceneObject& outside = screen.AddChild("menu");
    // The point lies just beyond the right edge, and its menu is moved out of sight above the
    // screen.
    outside.Add<Menu>(eye.ViewportToWorld({1.01F, 0.5F, 50}), Vector2{100, 50});
    SceneObject& below = screen.AddChild("menu");
    below.Add<Widget>().SetSize({160, 80});
    // This offset already points down, so it is not turned round. The menu is pushed until its
    // upper edge is 100 below the top: its middle is then another 40 lower, half its height.
    below.Add<Menu>(eye.ViewportToWorld({0.5F, 0.99F, 50}), Vector2{0, -50}, 100.0F);
    Wait(0.1);
    EXPECT_GT(outside.LocalPosition().y, size.y);
    EXPECT_NEAR(below.LocalPosition().y, size.y / 2 - 100 - 40, 0.1F) << "No farther than it must.";
}
