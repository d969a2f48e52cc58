/*
 * Checks a list that shows its items page by page, and a value that tells its listeners about
 * writes. Both tests of changes record what the listeners saw and compare the whole sequence at
 * the end. Page indices start at 0.
 */
#include "core/PagedList.h"

#include <gmock/gmock.h>

#include <numeric>

#include "core/Observable.h"

using namespace Verantis::Core;
using testing::ElementsAre;

namespace {

// Every number equals its index, so the expected pages can be read as positions in the list.
std::vector<int> Numbers(int count) {
    std::vector<int> numbers(count);
    std::iota(numbers.begin(), numbers.end(), 0);
    return numbers;
}

TEST(PagedList, OpensPagesThatExist) {
    // A wanted page outside the list is clamped, or wrapped if the list is endless. Seven items at
    // five per page make two pages: endless, page 2 wraps to 0 and page -3 to 1. An empty list
    // stays at page 0 and shows nothing.
    const struct {
        int items, perPage;
        bool endless;
        int wanted, opened;
        std::vector<int> shown;
    } cases[]{{10, 5, false, 1, 1, {5, 6, 7, 8, 9}},
              {10, 5, false, 7, 1, {5, 6, 7, 8, 9}},
              {10, 5, false, -3, 0, {0, 1, 2, 3, 4}},
              {7, 5, true, -1, 1, {5, 6}},
              {7, 5, true, 2, 0, {0, 1, 2, 3, 4}},
              {7, 5, true, -3, 1, {5, 6}},
              {3, 0, false, 2, 2, {2}},  // A page has one item at least.
              {0, 5, true, 4, 0, {}}};
    for (const auto& [items, perPage, endless, wanted, opened, shown] : cases) {
        PagedList<int> list;
        list.SetItemsPerPage(perPage);
        list.IsEndless = endless;
        list.UpdateData(Numbers(items));
        // Asked before JumpToPage, so GetSubset has to correct the wanted index by itself.
        const auto subset = list.GetSubset(wanted);
        EXPECT_EQ(std::vector(subset.begin(), subset.end()), shown);
        list.JumpToPage(wanted);
        EXPECT_EQ(list.CurrentPageIndex(), opened) << items << " items, page " << wanted;
    }
}

TEST(PagedList, TellsChangesAndStaysWhereItIs) {
    PagedList<int> list;
    std::vector<int> pages;
    list.OnSubsetChanged.Connect([&] { pages.push_back(list.CurrentPageIndex()); });
    list.UpdateData(Numbers(10), 1);
    list.JumpToPage(1);
    EXPECT_FALSE(list.HasNextPage());
    list.NextPage();
    list.Add(10);
    EXPECT_TRUE(list.HasNextPage());
    list.NextPage();
    EXPECT_EQ(list.RemoveAll([](int number) { return number > 10; }), 0U);
    EXPECT_EQ(list.RemoveAll([](int number) { return number > 8; }), 2U);
    list.InsertRange(1, {20, 21});
    list.SetItemsPerPage(3);
    // The 2 comes from NextPage, after Add had opened a third page. Taking out 9 and 10 leaves
    // nine numbers on two pages, so the list falls back to index 1. A RemoveAll that finds nothing
    // tells nobody, or a second 2 would follow.
    EXPECT_THAT(pages, ElementsAre(1, 1, 2, 1, 1, 1));
    EXPECT_THAT(list.Items(), ElementsAre(0, 20, 21, 1, 2, 3, 4, 5, 6, 7, 8));
}

TEST(Observable, TellsEveryWriteButThoseOfItsListeners) {
    Observable<int> value(1);
    std::vector<int> told;
    value.ValueChanged.Connect([&] {
        told.push_back(value.Value());
        // A write from inside a listener is dropped: the value must still be 3 on the next line
        // for the exception to be thrown.
        value.SetValue(0);
        if (value.Value() == 3) throw std::runtime_error("no");
    });
    value.SetValue(2);
    value.SetValue(2);
    EXPECT_ANY_THROW(value.SetValue(3));
    // The exception before must not leave the value in the state in which it ignores writes, or 4
    // would never be told.
    value.SetValue(4);
    EXPECT_THAT(told, ElementsAre(2, 2, 3, 4));
}

}  // namespace
