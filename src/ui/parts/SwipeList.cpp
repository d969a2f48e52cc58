/*
 * Fits a list of swiped pages to its room and keeps it in step with an optional pager. Bind
 * connects the two in both directions and follows the layout: FitColumns counts the columns that
 * fit, and reports a new count. FitTo, Enlarge and SetPages adapt the list to the number of items
 * and pages.
 */
#include "ui/parts/SwipeList.h"

#include "engine/layout/Views.h"
#include "ui/parts/Pager2.h"

namespace Verantis::Core {

static const Views<SwipeListConfig> knownSwipeList;

void SwipeListConfig::Bind(Bindings& bind) {
    bind("Pages", Pages).Optional("Pager", pager).Setting("columns", Columns).Setting("rows", Rows);
    bind.Setting("itemRoom", ItemRoom).Setting("mostColumns", MostColumns).Setting("largest", Largest);
    if (!Pages) return;
    FitTo(MostColumns * Rows);  // Until there are items.
    // FitColumns divides by ItemRoom, so it must not run at 0.
    if (ItemRoom > 0) Pages->LaidOut.Connect(this, &SwipeListConfig::FitColumns);
    if (!pager) return;
    Pages->LaidOut.Connect(this, [this] { pager->FitInto(Pages->Width()); });
    // The list counts pages from 0, the pager from 1.
    Pages->Turned.Connect(this, [this] { pager->ChangePage(Pages->Page() + 1); });
    pager->OnPageChanged.Connect(this, [this] { Pages->TurnTo(pager->CurrentPage() - 1); });
}

// No gap follows the last one.
void SwipeListConfig::FitColumns() {
    constexpr float Rounding = 0.01F;
    const auto* page = Pages->Host().GetBelow<Grid>(true);
    // Three items of 100 with a gap of 10 need only 290: adding the gap gives 300, so 3 fit.
    const float room = Pages->Width() + (page ? page->Gap.x : 0) + Rounding;
    const int fitting = std::max(1, static_cast<int>(room / ItemRoom));
    if (std::exchange(Columns, fitting) != fitting) OnColumnsChanged();
}

void SwipeListConfig::FitTo(int items) {
    constexpr float PagerRoom = 82;
    if (MostColumns == 0) return;
    // Rounds up: 7 items in 2 rows need 4 columns.
    const int needed = (items + Rows - 1) / Rows;
    Widget& list = Need(Host().Get<Widget>());
    list.SetShown(items > 0);
    list.Hints.Width = ItemRoom * static_cast<float>(std::min(MostColumns, needed));
    list.Hints.Margin.Bottom = needed > MostColumns ? 0 : -PagerRoom;
    list.MarkChanged();
}

void SwipeListConfig::Enlarge(int items) {
    if (Largest <= 1 || items == 0) return;
    const bool oneRow = items <= Columns;
    const float room = Pages->Width() / (ItemRoom * static_cast<float>(items));
    // Two items of 100 in a width of 300 could grow 1.5 times, if Largest allows it.
    const float scale = oneRow ? std::clamp(room, 1.0F, Largest) : 1;
    for (Grid* page : Pages->Host().GetAllBelow<Grid>(true)) {
        page->KeepInactive = !oneRow;
        page->Host().SetLocalScale({scale, scale, 1});
    }
}

void SwipeListConfig::SetPages(int count, int page) {
    Pages->SetPages(count, page);
    // Takes the page from the list, which has been set just before.
    if (pager) pager->Setup(count, Pages->Page() + 1);
}

}  // namespace Verantis::Core
