/*
 * Keeps the number of pages and the open one, and shows them as toggles or as a number field.
 * Arrows, toggles, typed numbers and calls from code all go through ChangePage, which alone raises
 * OnPageChanged. Refresh brings the controls in line with the two numbers.
 */
#include "ui/parts/Pager2.h"

#include <algorithm>
#include <numeric>

#include "engine/data/Text.h"
#include "engine/layout/Views.h"

namespace Verantis::Core {

static const Views<Pager2> knownPager2;

void Pager2::Bind(Bindings& bind) {
    bind("Toggles", toggles)("Numbers", numbers)("CurrentPage", currentPageInput)("PageCount", pagesLabel);
    bind("PrevButton", prevButton)("NextButton", nextButton);
    bind("OnPrevPage", &Pager2::OnPrevPage)("OnNextPage", &Pager2::OnNextPage)("OnToggle", &Pager2::OnToggle);
    bind("ChangePageFromInputField", &Pager2::ChangePageFromInputField).Setting("dots", mostDots);
    bind.Setting("dontDisable", dontDisable);
    toggles.UpdateDelegate = [this](Toggle& toggle, int page, int) {
        // An empty list still has a dot for page 1 while currentPage may be 0; the maximum keeps
        // that dot on.
        toggle.SetValue(page == std::max(1, currentPage));
    };
}

void Pager2::Setup(int newPages, int selectedPage) {
    pages = newPages;
    Host().SetActive(pages > 1 || dontDisable);
    pagesLabel->SetText("/ " + std::to_string(pages));
    ChangePage(selectedPage);
    // ChangePage does nothing when the page stays the same, but the number of pages may be new.
    Refresh();
}

void Pager2::ChangePage(int newPage) {
    if (newPage < 1 || newPage > pages || newPage == currentPage) return;
    currentPage = newPage;
    Refresh();
    OnPageChanged();
}

void Pager2::OnToggle(SceneObject& control) {
    const int* page = toggles.ItemOf(control);
    if (page) ChangePage(*page);
    Refresh();  // The toggle of the open page stays on.
}

void Pager2::ChangePageFromInputField() {
    const auto typed = ParseWhole(currentPageInput->Value());
    // Typing 99 with 7 pages opens page 7. What is no number changes nothing, and Refresh puts the
    // open page back.
    if (typed) ChangePage(static_cast<int>(std::clamp<int64_t>(*typed, 1, pages)));
    Refresh();
}

void Pager2::FitInto(float room) {
    constexpr float Arrows = 170;
    constexpr float Dot = 50;  // With the gap beside it.
    // A room of 480 leaves 310 beside the arrows, enough for 6 dots.
    const int fitting = std::max(0, static_cast<int>((room - Arrows) / Dot));
    if (std::exchange(fittingDots, fitting) != fitting) Refresh();
}

void Pager2::Refresh() {
    const int open = std::min(currentPage, pages);
    const int dots = std::max(1, pages);  // An empty list has one, too.
    const bool hasDots = dots <= std::min(mostDots, fittingDots);
    std::vector<int> all(hasDots ? dots : 0);
    std::iota(all.begin(), all.end(), 1);
    toggles.UpdateData(std::move(all));
    numbers->SetShown(!hasDots);
    currentPageInput->SetValue(std::to_string(open));
    prevButton->SetUsable(open > 1);
    nextButton->SetUsable(open < pages);
}

}  // namespace Verantis::Core
