/*
 * Checks what the interface draws, which widget it finds at a point, and how toggles and labels
 * behave, on layouts written as text. Show turns the text into widgets, and Drawn and At boil the
 * result down to names that can be compared. Points are pixels from the lower left corner, while
 * layouts use units of which 1080 fit the height of the screen. At 1280 x 720 a pixel is therefore
 * 1.5 units, and a width of 960 ends at x = 640.
 */
#include "engine/widgets/Interface.h"

#include <gmock/gmock.h>

#include "engine/base/Clock.h"
#include "engine/draw/Camera.h"
#include "engine/layout/Layouts.h"
#include "engine/scene/Scene.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/Services.h"
#include "tests/engine/layout/LayoutFolder.h"

using namespace Engine;
using testing::ElementsAre;

class InterfaceViewTest : public testing::Test {
protected:
    // Shows a layout on a screen of 1280 x 720, and lays it out.
    SceneObject& Show(const std::string& layout) {
        folder.Write("Test", "<layout>" + layout + "</layout>");
        // The Layouts object is gone after this statement, so the widgets have to live on without
        // it.
        SceneObject& object = Layouts(folder.Path).Find("Test").Instantiate(interface);
        // Places the widgets now, as the tests ask for points without running a frame.
        Widget::LayOutChanged();
        return object;
    }
    // Names of the widgets in drawing order, with their opacity where they are faded.
    std::vector<std::string> Drawn() {
        std::vector<std::string> names;
        for (const DrawItem& item : interface.Collect()) {
            const std::string& name = item.drawable->Host().Name();
            // Longer names are left out, so a layout can use containers that the test need not
            // list. An opacity of 0.5 is written as 0.500000, of which ".50" is kept.
            if (name.size() == 1)
                names.push_back(name + (item.opacity < 1 ? std::to_string(item.opacity).substr(1, 3) : ""));
        }
        return names;
    }
    std::string At(float x, float y) {
        const SceneObject* object = interface.ObjectAt({x, y});
        return object ? object->Name() : "park";
    }

    LayoutFolder folder;
    Clock clock;
    Tasks tasks{clock};
    Scene scene{tasks};
    Renderer renderer{1280, 720};
    Interface& interface = Interface::Create(scene, renderer);
};

TEST_F(InterfaceViewTest, DrawsSiblingsByDepthAndPanelsByTheirOrder) {
    Show(R"(<Stack>
        <Space name="b" depth="1"/>
        <Stack name="a"><Space name="A" depth="9"/></Stack>
        <Panel name="d" sortingOrder="50" alpha="0.5"><Space name="D"/></Panel>
        <Stack name="c" depth="2" alpha="0.5"><Space name="C" alpha="0.5"/><Stack alpha="0.5"><Space name="E"/></Stack></Stack>
        <Space name="x" active="false"/>
      </Stack>)");
    // Depth compares siblings only: A stays within a in spite of its 9. The panel d comes last by
    // its order, although c follows it in the layout. The opacity is the product of the alphas
    // around a widget without its own, so C has 0.5 and E has 0.5 * 0.5 = 0.25.
    EXPECT_THAT(Drawn(), ElementsAre("a", "A", "b", "c", "C.50", "E.25", "d", "D.50"));
}

TEST_F(InterfaceViewTest, FindsTheTopmostHitBoxUnderThePointer) {
    Show(R"(<Stack>
        <Space name="left" hitBox="true" width="960" align="left"/>
        <Space name="picture"/>
        <Space name="round" hitBox="true" roundHitBox="true" width="200" height="200" align="bottom right"/>
        <Button name="bare" hitsContent="true" width="200" height="100" align="top right"><Space name="icon" width="100" align="right"/></Button>
        <Panel clip="true" align="top left" width="300" height="300">
          <Space name="cut" hitBox="true" width="600" height="100" floating="true" position="0 0"/>
        </Panel>
      </Stack>)");
    EXPECT_EQ(At(10, 10), "left");
    EXPECT_EQ(At(700, 10), "park");
    // 200 units are 133 pixels, so the circle has its middle near (1213, 67) and a radius of 67.
    // The point (1152, 6) is inside the square around it but 86 from the middle.
    EXPECT_EQ(At(1213, 66), "round");
    EXPECT_EQ(At(1152, 6), "park") << "in its corner";
    // The button begins at x = 1147, its icon at 1213. With hitsContent the icon counts and the
    // bare half does not.
    EXPECT_EQ(At(1220, 710), "bare");
    EXPECT_EQ(At(1200, 710), "park") << "beside its icon";
    // The panel ends at x = 200, while the strip in it reaches from -100 to 300. At 250 it is cut
    // off, and what lies behind gets the hit.
    EXPECT_EQ(At(100, 620), "cut");
    EXPECT_EQ(At(250, 620), "left") << "outside of the panel that cuts it off";
    // The width becomes 1080 * 1024 / 768 = 1440 units. OnLateFrame takes over the new size, and
    // the layout after it moves the widgets.
    renderer.Resize(1024, 768);
    interface.OnLateFrame();
    Widget::LayOutChanged();
    EXPECT_EQ(interface.Width(), 1440);
    EXPECT_EQ(At(600, 10), "left") << "the screen is 1080 units high whatever its size";
    // At 1080 units of height the width would be just 810. It is held at 1440 instead, and the
    // height grows to 1440 * 960 / 720 = 1920.
    renderer.Resize(720, 960);
    interface.OnLateFrame();
    EXPECT_EQ(interface.Size(), Vector2(1440, 1920)) << "and never less than 1440 wide";
}

TEST_F(InterfaceViewTest, SmallButtonsTakeAFingerThatMissesThem) {
    Show(R"(<Stack>
        <Button name="alone" width="30" height="30" align="bottom right"/>
        <Stack name="paper" hitBox="true" width="600" align="left">
          <Button name="tile" width="300" height="300" align="bottom left"/>
          <Button name="buy" width="30" height="30" align="bottom left" margin="135 0 0 135"/>
          <Button name="close" width="30" height="30" align="top right"/>
          <Button name="help" width="30" height="30" align="top right" margin="0 0 50 0"/>
        </Stack>
      </Stack>)");
    EXPECT_EQ(At(385, 700), "close") << "5 pixels beside it";
    // "close" begins at x = 380 and "help" ends near 367, so the point is 4 pixels from one and 9
    // from the other.
    EXPECT_EQ(At(376, 700), "close") << "nearer than the other one";
    // About 19 pixels from "help", which is too far.
    EXPECT_EQ(At(330, 690), "paper");
    // "buy" covers 90 to 110 in both directions, so this is 5 pixels beside it. The next point is
    // 40 away and stays with the tile.
    EXPECT_EQ(At(115, 100), "buy") << "on the tile that surrounds it";
    EXPECT_EQ(At(150, 100), "tile");
    // Also 5 pixels beside a button, but no hit box lies behind "alone", and there the park keeps
    // the pointer.
    EXPECT_EQ(At(1255, 10), "park");
}

TEST_F(InterfaceViewTest, TogglesOfAGroupSwitchEachOtherOff) {
    SceneObject& row = Show(R"(<Row><Toggle group="3" value="true"><Space name="On"/></Toggle>
                               <Toggle group="3"><Space name="On"/></Toggle><Toggle group="4" value="true"/></Row>)");
    auto& first = *row.Child(0).Get<Toggle>();
    auto& second = *row.Child(1).Get<Toggle>();
    std::string changes;
    first.Changed.Connect([&](bool value) { changes += value ? "first on, " : "first off, "; });
    second.Changed.Connect([&](bool value) { changes += value ? "second on, " : "second off, "; });
    EXPECT_TRUE(row.Child(0).Child(0).Active());
    EXPECT_FALSE(row.Child(1).Child(0).Active());

    second.OnClick({});
    // In a group a click does not switch off what is on, and setting the same value reports
    // nothing. So the changes come from the first click alone, the one switched off first.
    second.OnClick({});
    second.SetValue(true);
    EXPECT_EQ(changes, "first off, second on, ");
    EXPECT_TRUE(row.Child(1).Child(0).Active());
    EXPECT_TRUE(row.Child(2).Get<Toggle>()->Value());
    first.SetUsable(false);
    first.OnClick({});
    EXPECT_FALSE(first.Value());
}

TEST_F(InterfaceViewTest, GroupsBelongToTheirWindowAndCountWhatIsHidden) {
    SceneObject& screen = Show(R"(<Row><Row view="PlayAnimation"><Toggle group="3" value="true"/>
        <Row active="false"><Toggle group="3" value="true"/></Row><Toggle group="3"/></Row>
        <Toggle group="3" value="true"/></Row>)");
    const SceneObject& window = screen.Child(0);
    // Switches off both others of group 3 in this window, even the one in an inactive row. The
    // toggle outside has the same number but stays on.
    window.Child(2).Get<Toggle>()->SetValue(true);
    EXPECT_FALSE(window.Child(0).Get<Toggle>()->Value());
    EXPECT_FALSE(window.Child(1).Child(0).Get<Toggle>()->Value());
    EXPECT_TRUE(screen.Child(1).Get<Toggle>()->Value());
}

TEST_F(InterfaceViewTest, LabelsFollowTheLanguage) {
    SceneObject& row = Show("<Row><Label text='greeting'/><Label text='greeting'/></Row>");
    auto& followed = *row.Child(0).Get<Label>();
    auto& written = *row.Child(1).Get<Label>();
    // Cuts the label off from its key. If "Lion" were still taken for one, it would become "Hello
    // Lion" below.
    written.SetText("Lion");
    Services().Localize = [](const std::string& key) { return "Hello " + key; };
    Services().LanguageChanged();
    EXPECT_EQ(followed.Text(), "Hello greeting");
    EXPECT_EQ(written.Text(), "Lion");
    // The services are shared beyond this test, so the function must not stay behind.
    Services().Localize = nullptr;
}
