#include "ui/ToolTip.h"

#include "engine/widgets/Button.h"
#include "engine/widgets/Label.h"
#include "tests/ui/UiTest.h"
#include "ui/ToolTipBubble.h"

using namespace Engine;
using namespace Verantis::Core;

TEST(ToolTip, HasAHeaderAndABody) {
    const struct {
        const char *text, *header, *body;
    } cases[]{{"", "", ""},
              {"A lion", "A lion", ""},
              {"A lion $extend: It roars.", "A lion", "It roars."},
              {"$extend:A lion$extend:$extend:It roars.$extend:Loudly.", "A lion", "It roars."}};
    for (const auto& [text, header, body] : cases) {
        ToolTip tip;
        tip.Text = text;
        EXPECT_EQ(tip.GetTexts().Header, header);
        EXPECT_EQ(tip.GetTexts().Body, body);
    }
}

class ToolTipTest : public UiTest {
protected:
    void SetUp() override {
        Show<Widget>(R"(<Stack>
            <Button name="Lion" align="center" text="Lion"/>
            <Button name="TopLeft" align="top left"/><Button name="TopRight" align="top right"/>
            <Button name="BottomLeft" align="bottom left"/><Button name="BottomRight" align="bottom right"/>
        </Stack>)");
        for (const char* name : {"Lion", "TopLeft", "TopRight", "BottomLeft", "BottomRight"}) {
            ToolTip::FindOrCreateToolTip(Find(name)).Text =
                "The lion $extend: It likes company, meat, and a place in the sun from which it sees all visitors.";
            Need(Find(name).Get<Button>()).Clicked.Connect([this] { ++clicks; });
        }
    }
    void Hold(const char* name, double seconds) {
        application.GetInput().Press(At(Find(name)));
        Step(static_cast<int>(seconds * 30));
    }
    void Release() {
        application.GetInput().Release(application.GetInput().Main().Position);
        Step(10);
    }
    static bool Shown() { return ToolTipBubble::Instance().Host().Get<Widget>()->Alpha() > 0.5F; }
    bool ShowsBody() { return Find("TextBody").Active(); }
    int clicks = 0;
};

TEST_F(ToolTipTest, ComesWhileTheFingerHoldsAndGoesAfterwards) {
    Hold("Lion", 0.3);
    Release();
    EXPECT_FALSE(Shown());
    EXPECT_EQ(clicks, 1);

    Hold("Lion", 1);
    EXPECT_TRUE(Shown());
    EXPECT_FALSE(ShowsBody());
    Step(30);
    EXPECT_TRUE(ShowsBody());
    Release();
    EXPECT_EQ(clicks, 1) << "who reads does not buy";
    Step(60);
    EXPECT_TRUE(Shown());
    Step(30);
    EXPECT_FALSE(Shown());

    Hold("Lion", 1);
    Release();
    EXPECT_TRUE(Shown());
    application.GetInput().Press({5, 300});
    Step(10);
    EXPECT_FALSE(Shown()) << "the next press anywhere ends it";
}

TEST_F(ToolTipTest, ADragShowsNothingAndAHiddenControlTakesItsTextAlong) {
    Drag(At(Find("Lion")), {80, 0}, 40);
    EXPECT_FALSE(Shown());
    Hold("Lion", 1);
    Find("Lion").SetActive(false);
    Step(10);
    EXPECT_FALSE(Shown());
}

TEST_F(ToolTipTest, StaysOnTheScreenAlsoWhileItGrows) {
    const Rectangle screen = application.GetInterface().LocalArea();
    for (const char* corner : {"TopLeft", "TopRight", "BottomLeft", "BottomRight"}) {
        Hold(corner, 1);
        for (int frame = 0; frame < 40; ++frame) {
            Step();
            const SceneObject& bubble = ToolTipBubble::Instance().Host();
            const Vector2 size = bubble.Get<Widget>()->Size();
            EXPECT_GT(bubble.LocalPosition().x, screen.x) << corner;
            EXPECT_LT(bubble.LocalPosition().x + size.x, screen.Right()) << corner;
            EXPECT_LT(bubble.LocalPosition().y, screen.Top()) << corner;
            EXPECT_GT(bubble.LocalPosition().y - size.y, screen.y) << corner;
        }
        EXPECT_TRUE(ShowsBody());
        Release();
    }
}
