/*
 * Exercises plain lists, lists in pages and the pager that belongs to them. Items are numbers, and
 * each tile writes its number into a label, so a test reads the labels back to see which items are
 * shown and in what order. The shared layout has three columns and two rows, hence six places for
 * a page. Page indices of the list start at 0, those of the pager at 1. Waits let layout and
 * movement settle before tiles are read or tapped.
 */
#include <gmock/gmock.h>

#include <numeric>

#include "engine/data/Text.h"
#include "engine/widgets/Label.h"
#include "tests/ui/ScreenTest.h"
#include "ui/parts/ChoiceList.h"
#include "ui/parts/Pager2.h"
#include "ui/parts/SwipeList.h"

using namespace Engine;
using namespace Verantis::Core;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Shows one number. A list has to create the tile before giving it data, which SetData checks
// through Awake, and it reports the choice through SetSelected.
struct NumberTile : View {
    Ref<Label> Number;
    bool Awake = false;
    bool Selected = false;
    void Bind(Bindings& bind) override { bind("Number", Number); }
    void OnCreated() override { Awake = true; }
    void SetData(int value) {
        EXPECT_TRUE(Awake);
        Number->SetText(std::to_string(value));
    }
    void SetSelected(bool value) { Selected = value; }
};

std::vector<int> Numbers(int count) {
    std::vector<int> numbers(count);
    std::iota(numbers.begin(), numbers.end(), 0);
    return numbers;
}

std::vector<int> Shown(const std::vector<NumberTile*>& tiles) {
    std::vector<int> numbers;
    for (const NumberTile* tile : tiles) numbers.push_back(std::stoi(tile->Number->Text()));
    return numbers;
}

// Holds one list of either kind. A tap on a paged tile arrives in Choose, which asks the list for
// the item behind the control and then marks that item as chosen.
struct ListsView : View {
    ListProvider<NumberTile, int> Plain;
    ChoiceList<SwipeListContentProvider<NumberTile, int>> Paged;
    int Chosen = -1;

    void Bind(Bindings& bind) override { bind("Plain", Plain)("Paged", Paged)("Choose", &ListsView::Choose); }
    void OnEnabled() override { Plain.UpdateData(Numbers(2)); }  // As windows do when they open.
    void Choose(SceneObject& control) {
        Chosen = *Paged.ItemOf(control);
        Paged.Choose(&Chosen);
    }
};

// Makes both views known by name, as the layout below refers to them.
static const Views<NumberTile, ListsView> knownListsTest;

constexpr const char* Layout = R"(
<WindowFrame view="ListsView" title="Lists">
  <Row name="Plain"><Template><NumberTile><Label name="Number"/></NumberTile></Template></Row>
  <SwipeList name="Paged" columns="3" rows="2" grow="1">
    <Template>
      <Button view="NumberTile" width="260" height="200" click="Choose"><Label name="Number" style="title"/></Button>
    </Template>
  </SwipeList>
</WindowFrame>)";

}  // namespace

class ListsTest : public ScreenTest {
protected:
    ListsView& lists = Show<ListsView>(Layout);
    // Initialized after lists, because the layout must be shown before its pager can be found.
    Pager2& pager = Need(Find("Pager")->Get<Pager2>());
    int changes = 0;
};

TEST_F(ListsTest, APlainListHasOneViewForEachItem) {
    // The list grows, shrinks, becomes empty and is filled again.
    for (const int count : {3, 5, 0, 1}) {
        lists.Plain.UpdateData(Numbers(count));
        EXPECT_EQ(Shown(lists.Plain.GetComponents()), Numbers(count));
    }
    // The label is inside the tile: ItemOf also finds the item from an object below its view.
    EXPECT_EQ(*lists.Plain.ItemOf(lists.Plain.GetComponents().front()->Number->Host()), 0);
}

TEST_F(ListsTest, ListsMayBeFilledWhileTheyAreHidden) {
    for (const char* hidden : {"Plain", "Paged"}) Find(hidden)->SetActive(false);
    lists.Plain.UpdateData(Numbers(5));
    // Seven items asked to open at index 1: the second page holds just item 6.
    lists.Paged.UpdateData(Numbers(7), 1);
    for (const char* hidden : {"Plain", "Paged"}) Find(hidden)->SetActive(true);
    Wait(0.1);
    EXPECT_EQ(Shown(lists.Plain.GetComponents()), Numbers(5));
    EXPECT_THAT(Shown(lists.Paged.GetComponentsForCurrentPage()), ElementsAre(6));
}

TEST_F(ListsTest, ASwipeListShowsPages) {
    lists.Paged.OnSubsetChanged.Connect([this] { ++changes; });
    lists.Paged.UpdateData(Numbers(23));
    Wait(0.1);
    // 23 items make three full pages and one of five.
    EXPECT_EQ(lists.Paged.PageCount(), 4);
    EXPECT_EQ(changes, 1);
    EXPECT_THAT(Shown(lists.Paged.GetComponentsForCurrentPage()), ElementsAre(0, 1, 2, 3, 4, 5));

    Drag(*Find("Pages"), {-300, 0});
    Wait(1);
    EXPECT_EQ(lists.Paged.CurrentPageIndex(), 1);
    EXPECT_EQ(pager.CurrentPage(), 2);
    EXPECT_EQ(changes, 2);
    // The third place of the second page is 6 + 2 = 8.
    Tap(lists.Paged.GetComponentsForCurrentPage()[2]->Host());
    EXPECT_EQ(lists.Chosen, 8);

    // The second tap follows without a pause and must not turn another page: index 1 becomes 2,
    // not 3.
    Tap(*Find("NextButton"));
    Tap(*Find("NextButton"));  // The finger has bounced.
    EXPECT_EQ(lists.Paged.CurrentPageIndex(), 2);
    Wait(0.1);
    Tap(*Find("NextButton"));
    Wait(1);
    EXPECT_THAT(Shown(lists.Paged.GetComponentsForCurrentPage()), ElementsAre(18, 19, 20, 21, 22));
    EXPECT_FALSE(Need(Find("NextButton")->Get<Button>()).Usable());
}

TEST_F(ListsTest, ASwipeListGoesWhereItIsTold) {
    lists.Paged.UpdateData(Numbers(100), 5);
    EXPECT_EQ(lists.Paged.CurrentPageIndex(), 5);
    // The first item that matches is 61, on page 61 / 6 = 10. Without a match the result is null
    // and the page stays.
    EXPECT_EQ(*lists.Paged.JumpToItem([](int number) { return number > 60; }), 61);
    EXPECT_EQ(lists.Paged.CurrentPageIndex(), 10);
    EXPECT_EQ(lists.Paged.JumpToItem([](int number) { return number > 600; }), nullptr);
    EXPECT_EQ(lists.Paged.CurrentPageIndex(), 10);

    // Without a page given, the list starts over at the first.
    lists.Paged.UpdateData(Numbers(6));
    EXPECT_FALSE(pager.Host().Active()) << "one page needs no pager";
    EXPECT_EQ(Shown(lists.Paged.GetComponents()), Numbers(6)) << "those of earlier pages are gone";
    lists.Paged.UpdateData({});
    EXPECT_THAT(lists.Paged.GetComponentsForCurrentPage(), IsEmpty());
}

TEST_F(ListsTest, TheChosenItemStaysSoWhileItIsThere) {
    // Waits for the pages to settle, then returns the numbers of the tiles that are marked,
    // wherever they are in the list.
    const auto marked = [this] {
        Wait(1);
        std::vector<NumberTile*> tiles = lists.Paged.GetComponents();
        std::erase_if(tiles, [](const NumberTile* tile) { return !tile->Selected; });
        return Shown(tiles);
    };
    lists.Paged.UpdateData(Numbers(40));
    Wait(0.1);
    Tap(lists.Paged.GetComponentsForCurrentPage()[3]->Host());
    EXPECT_THAT(marked(), ElementsAre(3));
    lists.Paged.JumpToPage(3);
    EXPECT_THAT(marked(), IsEmpty()) << "its view shows another item";
    // The choice belongs to the item, not to the tile, and outlasts the turning of pages.
    EXPECT_EQ(lists.Paged.Chosen(), 3);
    // Items 0 to 3 still include the chosen one, so new data does not undo the choice.
    lists.Paged.UpdateData(Numbers(4));
    EXPECT_THAT(marked(), ElementsAre(3));
    // With three items the chosen 3 is gone. When it returns with the fourth, it must not be
    // chosen again.
    for (const int count : {3, 4}) {
        lists.Paged.UpdateData(Numbers(count));
        EXPECT_THAT(marked(), IsEmpty());
    }
}

TEST_F(ListsTest, PagesOfANarrowerScreenHaveFewerPlaces) {
    lists.Paged.UpdateData(Numbers(23));
    Wait(0.1);
    auto& config = Need(Find("Paged")->Get<SwipeListConfig>());
    config.Columns = 1;
    config.OnColumnsChanged();
    Wait(0.1);
    EXPECT_THAT(Shown(lists.Paged.GetComponentsForCurrentPage()), ElementsAre(0, 1));
    // One column and two rows leave two places; tiles of the former six must not linger on the
    // page.
    EXPECT_EQ(config.GetCurrentVisiblePage()->GetAllBelow<NumberTile>(true).size(), 2U);
}

TEST_F(ListsTest, APageHasAsManyPlacesAsFit) {
    // The room of 276 includes the gap of 16: four columns need 4 * 276 - 16 = 1088, exactly the
    // width given. Two rows of four make eight places.
    const char* exactly = R"(itemRoom="276" gap="16" align="center" width="1088")";  // No gap follows the last one.
    auto& fitting = Show<ListsView>(Replace(Layout, R"(columns="3")", std::string(R"(columns="0" )") + exactly));
    fitting.Paged.UpdateData(Numbers(23));
    Wait(0.1);
    EXPECT_EQ(fitting.Paged.ItemsPerPage(), 8);
}

TEST_F(ListsTest, TheItemsOfASingleRowMayBeLarger) {
    auto& config = Need(Find("Paged")->Get<SwipeListConfig>());
    config.ItemRoom = 276;
    config.Largest = 1.5F;
    // Returns the width of the first tile as it appears in the world, so that any enlargement is
    // included. Dividing by the usual width leaves the mere factor.
    const auto widthOfFirst = [this](int count) {
        lists.Paged.UpdateData(Numbers(count));
        Wait(0.1);
        const auto bounds = Need(lists.Paged.GetComponents().front()->Host().Get<Widget>()).WorldBounds();
        return bounds.High().x - bounds.Low().x;
    };
    const float usual = widthOfFirst(6);
    // Two items grow up to the limit of 1.5; four are back at the usual size.
    EXPECT_NEAR(widthOfFirst(2) / usual, 1.5F, 0.01F);
    // An enlarged tile must still be hit and lead to its own item.
    Tap(lists.Paged.GetComponents().back()->Host());
    EXPECT_EQ(lists.Chosen, 1);
    EXPECT_NEAR(widthOfFirst(4) / usual, 1, 0.01F);
}

TEST_F(ListsTest, PagesAreNumberedWhereTheirDotsHaveNoRoom) {
    // 42 items make seven pages. Seven dots fit into a width of 560, but not into 500, where there
    // are no toggles at all.
    for (const auto& [width, dots] : {std::pair{"500", 0U}, {"560", 7U}}) {
        const std::string place = std::string(R"(align="center" width=")") + width + '"';
        auto& narrow = Show<ListsView>(Replace(Layout, R"(grow="1")", place));
        narrow.Paged.UpdateData(Numbers(42));
        Wait(0.1);
        const SceneObject& shown = Need(narrow.Host().GetBelow<Pager2>()).Host();
        EXPECT_EQ(shown.GetAllBelow<Toggle>().size(), dots) << width;
    }
}

TEST_F(ListsTest, APagerMayStayWithoutPages) {
    Show<Widget>(R"(<Column><Pager name="Dots" dontDisable="true"/><Pager name="Text" dontDisable="true" dots="0"/>
    </Column>)");
    const auto pagerIn = [this](const char* name) { return Need(Find(name)).Get<Pager2>(); };
    // Leaves other values in the text first, so the empty setup has to overwrite them.
    pagerIn("Text")->Setup(3, 2);
    for (const char* name : {"Dots", "Text"}) pagerIn(name)->Setup(0, 1);
    const std::vector<Toggle*> dots = Find("Dots")->GetAllBelow<Toggle>();
    // Without pages one dot remains, and it is on.
    ASSERT_EQ(dots.size(), 1U);
    EXPECT_TRUE(dots.front()->Value());
    EXPECT_EQ(Find("Text")->GetBelow<TextInput>()->Value(), "0");
    EXPECT_EQ(Find("Text")->GetBelow<Label>()->Text(), "/ 0");
}

TEST_F(ListsTest, APagerOpensPages) {
    pager.OnPageChanged.Connect([this] { ++changes; });
    pager.Setup(5, 2);
    // Setting up the pager counts as a change of page.
    EXPECT_EQ(changes, 1);
    const std::vector<Toggle*> toggles = Find("Toggles")->GetAllBelow<Toggle>();
    ASSERT_EQ(toggles.size(), 5U);
    Wait(0.1);
    Tap(toggles[4]->Host());
    // A second tap on the current page's dot neither turns it off nor reports a change.
    Tap(toggles[4]->Host());
    EXPECT_TRUE(toggles[4]->Value());
    EXPECT_FALSE(toggles[1]->Value());
    // Already on the last page: the number stays 5 and no change is reported, so the count is
    // still 2.
    Tap(*Find("NextButton"));
    EXPECT_EQ(pager.CurrentPage(), 5);
    EXPECT_EQ(changes, 2);
    application.GetInput().KeyDown(Key::Left);
    Wait(0.1);
    EXPECT_EQ(pager.CurrentPage(), 4);

    pager.Setup(40, 7);
    auto& input = Need(Find("CurrentPage")->Get<TextInput>());
    // 99 is cut to the last page, 40. The x is no number, so the page stays at 40 and the field
    // shows it again.
    for (const auto& [typed, page] : {std::pair{"12", 12}, {"99", 40}, {"x", 40}}) {
        input.SetValue(typed);
        input.Submit();
        EXPECT_EQ(pager.CurrentPage(), page);
        EXPECT_EQ(input.Value(), std::to_string(page));
    }
}
