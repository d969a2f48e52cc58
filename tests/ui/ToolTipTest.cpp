/*
 * Checks how a tool tip splits its text and when its bubble comes, grows and goes. The fixture
 * puts five buttons on the screen, gives each a long text and counts their clicks, since a press
 * should end either as a click or as a look at the tip. Hold and Release are used in pairs: Hold
 * leaves the finger down, so a test can look at the bubble or wait on before it lets go.
 */
#include "ui/parts/ToolTip.h"

#include "engine/widgets/Button.h"
#include "engine/widgets/Label.h"
#include "tests/ui/ScreenTest.h"

using namespace Engine;
using namespace Verantis::Core;

TEST(ToolTip, HasAHeaderAndABody) {
    // The text is cut at the marker, blanks around the pieces are dropped and empty pieces are
    // skipped. In the last case the pieces left are "A lion", "It roars." and "Loudly."; the first
    // becomes the header, the second the body, and the third is not shown.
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

class ToolTipTest : public ScreenTest {
protected:
    void SetUp() override {
        Show<Widget>(R"(<Stack>
            <Button name="Lion" align="center" text="Lion"/>
            <Button name="TopLeft" align="top left"/><Button name="TopRight" align="top right"/>
            <Button name="BottomLeft" align="bottom left"/><Button name="BottomRight" align="bottom right"/>
        </Stack>)");
        for (const char* name : {"Lion", "TopLeft", "TopRight", "BottomLeft", "BottomRight"}) {
            // Long enough for the bubble to grow visibly when the body joins the header.
            ToolTip::FindOrCreateToolTip(*Find(name)).Text =
                "The lion $extend: It likes company, meat, and a place in the sun from which it sees all visitors.";
            Need(Find(name)->Get<Button>()).Clicked.Connect([this] { ++clicks; });
        }
    }
    void Hold(const char* name, double seconds) {
        application.GetInput().Press(PlaceOf(*Find(name)));
        Wait(seconds);
    }
    void Release() {
        // Lets go wherever the pointer is now, so it also suits a press that was not made on a
        // control. The wait gives the bubble time to fade.
        application.GetInput().Release(application.GetInput().Main().Position);
        Wait(0.3);
    }
    // The bubble fades in and out, so half its opacity decides.
    bool Shown() const { return Bubble().Alpha() > 0.5F; }
    Widget& Bubble() const { return Need(Find("ToolTipBubble")->Get<Widget>()); }
    bool ShowsBody() { return Find("TextBody")->Active(); }
    int clicks = 0;
};

TEST_F(ToolTipTest, ComesWhileTheFingerHoldsAndGoesAfterwards) {
    // 0.3 seconds is still a tap: it clicks and brings no bubble.
    Hold("Lion", 0.3);
    Release();
    EXPECT_FALSE(Shown());
    EXPECT_EQ(clicks, 1);

    // After one second the header is there alone, after two the body has joined it.
    Hold("Lion", 1);
    EXPECT_TRUE(Shown());
    EXPECT_FALSE(ShowsBody());
    Wait(1);
    EXPECT_TRUE(ShowsBody());
    Release();
    EXPECT_EQ(clicks, 1) << "who reads does not buy";
    // With the 0.3 seconds in Release, the bubble is still there 6.3 seconds after the finger left
    // and gone after 8.8.
    Wait(6);
    EXPECT_TRUE(Shown()) << "Some read slowly.";
    Wait(2.5);
    EXPECT_FALSE(Shown());

    Hold("Lion", 1);
    Release();
    EXPECT_TRUE(Shown());
    application.GetInput().Press({5, 300});
    Wait(0.3);
    EXPECT_FALSE(Shown()) << "the next press anywhere ends it";
}

TEST_F(ToolTipTest, ADragShowsNothingAndAHiddenControlTakesItsTextAlong) {
    // 40 frames last about 1.3 seconds, longer than the hold that brings a bubble elsewhere. So it
    // is the movement that keeps it away, not the time.
    Drag(*Find("Lion"), {80, 0}, 40);
    EXPECT_FALSE(Shown());
    // The finger stays down here, so the bubble can go for no other reason than the hidden button.
    Hold("Lion", 1);
    Find("Lion")->SetActive(false);
    Wait(0.3);
    EXPECT_FALSE(Shown());
}

TEST_F(ToolTipTest, WhatLiesInAControlExplainsItself) {
    Show<Widget>(R"(<Stack><Stack name="Card" align="left" width="200" height="200">
        <Image name="Rarity" align="top left" width="50" height="50"/></Stack></Stack>)");
    // Both the card and the image inside it have a tip; the inner one has to win.
    ToolTip::FindOrCreateToolTip(*Find("Card")).Text = "A card";
    ToolTip::FindOrCreateToolTip(*Find("Rarity")).Text = "Seldom";
    Hold("Rarity", 1);
    EXPECT_EQ(Need(Find("Header")->Get<Label>()).Text(), "Seldom");
}

TEST_F(ToolTipTest, ATapExplainsWhatDoesNothingElse) {
    Show<Widget>(R"(<Stack><Row align="left" height="200">
        <Image name="Sign" width="100"/><Button name="Tile" width="200"><Image name="SignInTile"/></Button>
    </Row></Stack>)");
    for (const char* name : {"Sign", "SignInTile"}) {
        ToolTip::FindOrCreateToolTip(*Find(name)).Text = "Seldom $extend: There are few.";
    }
    Need(Find("Tile")->Get<Button>()).Clicked.Connect([this] { ++clicks; });
    // Nothing reacts to a click on the sign, so a short tap shows its tip, and the body at once.
    // The same tap on the image in the tile belongs to the button around it and counts as a click.
    Hold("Sign", 0.1);
    Release();
    EXPECT_TRUE(Shown());
    EXPECT_TRUE(ShowsBody());
    // This press also ends the bubble that the sign has left behind.
    Hold("SignInTile", 0.1);
    Release();
    EXPECT_FALSE(Shown());
    EXPECT_EQ(clicks, 1);
}

TEST_F(ToolTipTest, StaysOnTheScreenAlsoWhileItGrows) {
    const Rectangle screen = application.GetInterface().LocalArea();
    Find("CardBar")->SetActive(false);  // Its own buttons lie there.
    for (const char* corner : {"TopLeft", "TopRight", "BottomLeft", "BottomRight"}) {
        Hold(corner, 1);
        // Wait(0.03) steps a single frame, so the place is checked in 40 frames in a row, from
        // about 1 to 2.3 seconds after the press. The body appears within that time, and the
        // bubble must not leave the screen while it grows.
        for (int frame = 0; frame < 40; ++frame) {
            Wait(0.03);
            // The position is the bubble's upper left corner: the width counts to the right of it
            // and the height down from it.
            const Vector3 place = Bubble().Host().LocalPosition();
            EXPECT_GT(place.x, screen.x) << corner;
            EXPECT_LT(place.x + Bubble().Width(), screen.Right()) << corner;
            EXPECT_LT(place.y, screen.Top()) << corner;
            EXPECT_GT(place.y - Bubble().Height(), screen.y) << corner;
        }
        EXPECT_TRUE(ShowsBody());
        Release();
    }
}
