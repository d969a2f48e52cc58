#include "engine/widgets/Containers.h"

#include <gtest/gtest.h>

#include "engine/base/Clock.h"
#include "engine/layout/Layouts.h"
#include "engine/scene/Scene.h"
#include "tests/engine/layout/LayoutFolder.h"

using namespace Engine;

namespace {

// "x,y widthxheight" of a widget from the upper left corner of the widget around it.
std::string PlaceOf(const SceneObject& object) {
    const auto& widget = *object.Get<Widget>();
    const auto& around = *object.Parent()->Get<Widget>();
    const Rectangle area = widget.LocalArea();
    const Rectangle frame = around.LocalArea();
    const Vector3 origin = object.LocalPosition();
    std::ostringstream text;
    text << origin.x + area.x - frame.x << "," << frame.Top() - origin.y - area.Top() << " " << area.width << "x"
         << area.height;
    return text.str();
}

struct Case {
    const char* container;  // Stands in a room of 400 x 200, upper left.
    const char* size;
    const char* children;
};

}  // namespace

class Containers : public testing::Test {
protected:
    LayoutFolder folder;
    Clock clock;
    Tasks tasks{clock};
    Scene scene{tasks};
};

TEST_F(Containers, PlaceTheirChildren) {
    const std::vector<Case> cases{
        // Rows and columns: gap, padding, margin, growing, alignment.
        {"<Row gap='10'><Space width='100' height='40'/><Space width='50' height='20'/></Row>", "0,0 160x40",
         "0,0 100x40; 110,10 50x20"},
        {"<Column gap='5' padding='10 20'><Space width='100' height='40'/><Space height='60'/></Column>", "0,0 120x145",
         "10,20 100x40; 10,65 100x60"},
        {"<Row width='400' gap='10'><Space width='90' height='40'/><Space grow='1'/><Space grow='2'/></Row>",
         "0,0 400x40", "0,0 90x40; 100,0 96.6667x40; 206.667,0 193.333x40"},
        {"<Column height='200'><Space height='50'/><Space grow='1' width='10' align='right'/></Column>", "0,0 10x200",
         "0,0 10x50; 0,50 10x150"},
        {"<Row><Space width='50' height='50' margin='1 2 3 4'/><Space width='10' height='10' align='bottom'/></Row>",
         "0,0 64x56", "1,2 50x50; 54,46 10x10"},
        {"<Row><Space width='100' height='40' active='false'/><Space width='50' height='20'/></Row>", "0,0 50x20",
         "0,0 50x20"},
        {"<Row keepInactive='true'><Space width='100' height='40' active='false'/><Space width='50' "
         "height='20'/></Row>",
         "0,0 150x40", "100,10 50x20"},
        // Another order than that of the hierarchy.
        {"<Row sorting='Alphabetic'><Space name='10' width='1' height='9'/><Space name='2' width='2' "
         "height='9'/></Row>",
         "0,0 3x9", "2,0 1x9; 0,0 2x9"},
        {"<Row sorting='Horizontal'><Space position='8 0' width='1' height='9'/><Space width='2' height='9'/></Row>",
         "0,0 3x9", "2,0 1x9; 0,0 2x9"},
        {"<Column sorting='Vertical'><Space width='9' height='2'/><Space position='0 8' width='9' "
         "height='1'/></Column>",
         "0,0 9x3", "0,1 9x2; 0,0 9x1"},
        {"<Row sorting='Custom' reverseSorting='true'><Space name='10' width='1' height='9'/>"
         "<Space name='2' width='2' height='9'/></Row>",
         "0,0 3x9", "0,0 1x9; 1,0 2x9"},
        // A row that is too narrow takes from what has no fixed width.
        {"<Row width='100'><Space width='60' height='10'/><Row><Space minWidth='90' height='10'/></Row></Row>",
         "0,0 100x10", "0,0 60x10; 60,0 40x10"},
        {"<Row width='100'><Space width='60' height='10'/><Row><Label text='Lion'/></Row><Row minWidth='20'/></Row>",
         "0,0 100x10", "0,0 60x10; 60,0 0x10; 60,0 20x10"},
        // Children on top of each other, at the edges and corners of their stack.
        {"<Stack width='300' height='100'><Space/><Space width='20' height='10' align='top right'/>"
         "<Space width='20' height='10' align='bottom'/><Space aspect='1'/></Stack>",
         "0,0 300x100", "0,0 300x100; 280,0 20x10; 140,90 20x10; 100,0 100x100"},
        // Grids: equal cells, line by line or column by column.
        {"<Grid columns='2' gap='10'><Space width='50' height='30'/><Space width='40' height='30'/>"
         "<Space width='20' height='10'/></Grid>",
         "0,0 110x70", "0,0 50x30; 65,0 40x30; 15,50 20x10"},
        {"<Grid rows='2' cell='100 50'><Space/><Space/><Space/></Grid>", "0,0 200x100",
         "0,0 100x50; 0,50 100x50; 100,0 100x50"},
        {"<Grid cell='150 50' gap='20 0'><Space/><Space/><Space/></Grid>", "0,0 320x100",
         "0,0 150x50; 170,0 150x50; 0,50 150x50"},
        // Columns that are too wide for the room give way.
        {"<Grid columns='2' gap='20'><Space width='300' height='30'/><Space height='30'/></Grid>", "0,0 400x30",
         "0,0 190x30; 210,0 190x30"},
        // What a line has no room for stands in the next.
        {"<Flow gap='20 10'><Space width='200' height='30'/><Space width='150' height='20'/>"
         "<Space width='100' height='40'/></Flow>",
         "0,0 370x80", "0,0 200x30; 220,5 150x20; 0,40 100x40"},
        // Tables: columns and rows as large as they need to be.
        {"<Table columns='2' gap='10 5'><Space width='50' height='30'/><Space width='20' height='10'/>"
         "<Space width='30' height='10'/><Space width='80' height='20'/></Table>",
         "0,0 140x55", "0,0 50x30; 90,10 20x10; 10,40 30x10; 60,35 80x20"},
    };
    for (const Case& test : cases) {
        SCOPED_TRACE(test.container);
        folder.Write("Test",
                     "<layout><Stack width='400' height='200'>" + std::string(test.container) + "</Stack></layout>");
        Layouts layouts(folder.Path);
        SceneObject& room = layouts.Find("Test").Instantiate(scene.Root());
        SceneObject& container = room.Child(0);
        container.Get<Widget>()->Hints.Horizontal = container.Get<Widget>()->Hints.Vertical = Align::Start;
        room.Get<Widget>()->LayoutNow();
        EXPECT_EQ(PlaceOf(container), test.size);
        std::string children;
        for (const SceneObject* child : container.Children()) {
            if (child->Active()) children += (children.empty() ? "" : "; ") + PlaceOf(*child);
        }
        EXPECT_EQ(children, test.children);
        room.Destroy();
    }
}

namespace {

// A child that tells how often it was asked for its size.
class Counted : public Widget {
public:
    mutable int Measured = 0;

protected:
    Vector2 Measure(float) const override {
        ++Measured;
        return {10, 10};
    }
};

}  // namespace

TEST_F(Containers, LayOutOnlyWhatHasChanged) {
    SceneObject& root = scene.Add("root");
    auto& row = root.Add<Row>();
    auto& first = root.AddChild("first").Add<Counted>();
    auto& second = root.AddChild("second").Add<Counted>();
    int layouts = 0;
    row.LaidOut.Connect([&] { ++layouts; });
    Widget::LayOutChanged();
    EXPECT_EQ(layouts, 1);
    EXPECT_EQ(row.Width(), 20);

    first.Measured = second.Measured = 0;
    Widget::LayOutChanged();
    EXPECT_EQ(layouts, 1) << "nothing has changed";

    first.Hints.MinWidth = 50;
    first.MarkChanged();
    first.MarkChanged();
    Widget::LayOutChanged();
    EXPECT_EQ(layouts, 2);
    EXPECT_EQ(second.Measured, 0);
    EXPECT_EQ(second.Host().LocalPosition().x, 25);

    // What leaves, is hidden or comes from elsewhere changes the layouts that it touches.
    first.Host().SetActive(false);
    row.LayoutNow();
    EXPECT_EQ(row.Width(), 10);
    SceneObject& other = scene.Add("other");
    auto& column = other.Add<Column>();
    second.Host().SetParent(&other);
    Widget::LayOutChanged();
    EXPECT_EQ(row.Width(), 0);
    EXPECT_EQ(column.Width(), 10);
}
