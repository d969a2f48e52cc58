/*
 * Writes small layouts into a temporary folder and tests what becomes of them: scene objects,
 * views bound to their controls, or messages about mistakes. The fixture writes a frame, an item
 * and a shop before each test, and the tests read the folder through a Layouts of their own. Shop
 * notes each operation in Calls, which shows that a click on a control has found its way to the
 * view.
 */
#include <gmock/gmock.h>

#include "engine/base/Clock.h"
#include "engine/base/Log.h"
#include "engine/layout/Bindings.h"
#include "engine/layout/Layouts.h"
#include "engine/layout/Views.h"
#include "engine/scene/Scene.h"
#include "engine/widgets/Button.h"
#include "tests/engine/layout/LayoutFolder.h"

using namespace Engine;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

struct ShopItem : View {
    Ref<Widget> Price;
    // Differs from the 3 in the layout, so the test can tell that the attribute has arrived.
    int Size = 1;
    bool BoundWhenCreated = false;

    void Bind(Bindings& bind) override { bind("Price", Price).Setting("size", Size); }
    // Notes whether the controls were already bound at this moment, since a view may want to use
    // them here.
    void OnCreated() override { BoundWhenCreated = static_cast<bool>(Price); }
};

struct Shop : View {
    // Names the layout that is put around a Shop. What stands inside <Shop> goes into the slots of
    // that Window.
    static constexpr const char* Frame = "Window";
    Ref<Row> Title;
    Ref<Grid> Items;
    Ref<Button> Help;
    // Keeps the content of <Template> for later. Each Instantiate builds another copy of it.
    Template Item;
    // A list takes all controls of the name, here both buttons called Tab. For a single Ref,
    // several of one name are a mistake.
    std::vector<Ref<Button>> Tabs;
    std::vector<std::string> Calls;

    void Bind(Bindings& bind) override {
        // Only Help may be missing. For the others a missing control is reported by Check.
        bind("Title", Title)("Items", Items)("Item", Item)("Tab", Tabs).Optional("Help", Help);
        bind("Close", &Shop::Close)("Choose", &Shop::Choose);
    }
    void Close() { Calls.emplace_back("Close"); }
    // For click="Choose left", what is "left", and control is the object that was clicked.
    void Choose(SceneObject& control, const std::string& what) { Calls.push_back(control.Name() + " " + what); }
};

// Makes both views known by name before the tests run. Without it <Shop> would be reported as no
// view yet.
static const Views<ShopItem, Shop> knownLayoutTest;

}  // namespace

class LayoutTest : public testing::Test {
protected:
    LayoutTest() {
        // The attributes of <layout> are parameters with their defaults. The shop gives
        // title="shop", so the Space gets the name "shop", while closes stays true and the button
        // X is built.
        folder.Write("Window", R"(<layout title="none" closes="true">
            <Column>
              <Row name="Title"><Space name="{title}"/><Button if="{closes}" name="X" click="Close"/></Row>
              <Slot/>
              <Row name="Bottom"><Slot name="buttons"/></Row>
            </Column>
          </layout>)");
        folder.Write("ShopItem", R"(<layout><ShopItem><Button name="Price" click="Choose item"/></ShopItem></layout>)");
        folder.Write("Shop", R"(<layout>
          <Shop title="shop">
            <Button slot="buttons" name="Tab" click="Choose left"/>
            <Button slot="buttons" name="Tab" click="Choose right"/>
            <Grid name="Items"><Template name="Item"><ShopItem name="Price" size="3"/></Template></Grid>
          </Shop></layout>)");
    }
    std::vector<std::string> Check() { return Layouts(folder.Path).Check(); }

    LayoutFolder folder;
    Clock clock;
    // The tasks need the clock and the scene needs the tasks, so the order of these members
    // matters.
    Tasks tasks{clock};
    Scene scene{tasks};
};

TEST_F(LayoutTest, ViewsFindTheirControlsAndControlsTheirOperations) {
    EXPECT_THAT(Check(), ElementsAre());
    Layouts layouts(folder.Path);
    auto& shop = layouts.Find("Shop").Instantiate<Shop>(scene.Root());
    EXPECT_EQ(shop.Host().Name(), "Shop");
    EXPECT_TRUE(shop.Title->Host().FindChild("shop")) << "the frame takes the title as a parameter";
    EXPECT_EQ(shop.Items->Host().ChildCount(), 0U) << "a template is not built by itself";
    EXPECT_FALSE(shop.Help);
    ASSERT_EQ(shop.Tabs.size(), 2U);

    // The button X belongs to the frame, yet its click reaches the operation of the Shop inside
    // it.
    shop.Title->Host().FindBelow("X")->Get<Button>()->Clicked();
    shop.Tabs[1]->Clicked();
    auto& item = shop.Item.Instantiate<ShopItem>(*shop.Items);
    EXPECT_TRUE(item.BoundWhenCreated);
    EXPECT_EQ(item.Size, 3);
    // ShopItem has no operation Choose, so the click goes on to the Shop around it and is noted as
    // "Price item".
    item.Price->Host().Get<Button>()->Clicked();
    EXPECT_THAT(shop.Calls, ElementsAre("Close", "Tab right", "Price item"));

    auto& second = shop.Item.Instantiate<ShopItem>(*shop.Items);
    // The shop calls the whole item Price as well, but the Ref must point to the button inside it.
    EXPECT_EQ(second.Price->Host().Parent(), &second.Host());
    EXPECT_FALSE(second.Price == item.Price);
}

TEST_F(LayoutTest, MistakesAreToldWithFileAndLine) {
    struct Case {
        const char* layout;
        const char* problem;
    };
    const std::vector<Case> cases{
        {"<Column>\n<Buton/></Column>", "Test.xml:2: there is no element <Buton> (did you mean \"Button\"?)"},
        {"<Test/>", "Test.xml:1: <Test> is no view yet: its source file needs Views<Test>"},
        {"<Column>\n<Grid colums='2'/></Column>",
         "Test.xml:2: there is no attribute \"colums\" here (did you mean \"columns\"?)"},
        {"<Column gap='wide'/>", "Test.xml:1: gap=\"wide\" makes no sense"},
        {"<Column style='tall'/>", "Test.xml:1: <Column> has no style \"tall\""},
        {"<Column view='Shopp'/>", "Test.xml:1: there is no view \"Shopp\" (did you mean \"Shop\"?)"},
        {"<Column>\n<Column></Column>", "mismatch"},
        {"<Stack view='Shop'>\n<Button name='Tab' click='Choos'/><Grid name='Items'/><Template "
         "name='Item'><Row/></Template></Stack>",
         "Test.xml:2: no view here has an operation \"Choos\" (did you mean \"Choose\"?)"},
        {"<Stack view='Shop'><Button name='Tab'/><Row name='Items'/><Template name='Item'><Row/></Template></Stack>",
         "Test.xml:1: \"Items\" must be a Grid for Shop, not a Row"},
        {"<Stack view='Shop'><Button name='Tab'/><Grid name='Item'/><Template name='Item'><Row/></Template></Stack>",
         "Test.xml:1: Shop needs a control named \"Items\" (did you mean \"Item\"?)"},
        {"<Stack view='Shop'><Button name='Tab'/><Grid name='Items'/></Stack>",
         "Test.xml:1: Shop needs a template named \"Item\""},
        {"<Stack view='Shop'>\n<Button name='Tab'/><Row><Grid name='Items'/></Row><Grid name='Items'/><Template "
         "name='Item'><Row/></Template></Stack>",
         "Test.xml:1: Shop has several controls named \"Items\""},
        {"<Row><ScrollView/>\n<ScrollBar/></Row>", "Test.xml:2: <ScrollBar> follows a <ScrollView> only inside it"},
        {"<Window><Row slot='top'/></Window>", "Test.xml:1: Window has no slot \"top\" for the elements inside it"},
    };
    for (const Case& test : cases) {
        SCOPED_TRACE(test.layout);
        folder.Write("Test", "<layout>" + std::string(test.layout) + "</layout>");
        // One mistake may lead to further messages, so it is enough that the expected one is among
        // them.
        EXPECT_THAT(Check(), testing::Contains(HasSubstr(test.problem)));
    }
}

TEST_F(LayoutTest, BrokenLayoutsShowAPlaceholderAndOneLineInTheLog) {
    std::vector<std::string> lines;
    SetLogSilent(true);
    Connection listening =
        Logged().Connect([&](LogType, const std::string& text, const std::string&) { lines.push_back(text); });
    // Ends before its elements are closed, so it cannot be read as XML at all.
    folder.Write("Torn", "<layout><Row>");
    folder.Write("Test", "<layout><Row><Torn/><Space width='10'/></Row></layout>");
    Layouts layouts(folder.Path);
    // The second round uses the same Layouts and must add nothing to the log.
    for (int time = 0; time < 2; ++time) {
        SceneObject& row = layouts.Find("Test").Instantiate(scene.Root());
        // Widths are known only after the layout has run, and the placeholder is asked for its
        // width below.
        row.Get<Widget>()->LayoutNow();
        // The placeholder takes the place of <Torn/>, so the Space behind it is still the second
        // child.
        EXPECT_EQ(row.ChildCount(), 2U);
        EXPECT_GT(row.Child(0).Get<Widget>()->Width(), 0);
        layouts.Find("Nowhere").Instantiate(scene.Root());
    }
    EXPECT_THAT(lines, ElementsAre(testing::StartsWith("Torn.xml:1: "), "Nowhere: there is no element <Nowhere>"));
    // The listener writes into a list of this test, so it has to be detached before the test ends.
    listening.Disconnect();
    SetLogSilent(false);
}
