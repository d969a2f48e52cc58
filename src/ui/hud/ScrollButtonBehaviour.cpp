/*
 * Orders the column of buttons and lets it scroll when there are more than three. Each layout of
 * the grid leads to Refresh, which sorts first and then, if the number of buttons has changed,
 * sets the height, the arrows and the offset anew. Layouts and movements of the scroll view lead
 * to ShowWays, which dims an arrow at its end of the column.
 */
#include "ui/hud/ScrollButtonBehaviour.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <ranges>
#include <tuple>

#include "engine/layout/Bindings.h"
#include "engine/layout/Views.h"
#include "ui/hud/LiveButton.h"
#include "ui/parts/FirstTaps.h"

namespace Verantis::Core {

namespace {

constexpr size_t MostAtOnce = 3;

}  // namespace

static const Views<ScrollButtonBehaviour> knownScrollButtonBehaviour;

void ScrollButtonBehaviour::Bind(Bindings& bind) {
    bind("View", view)("Grid", grid)("Background", background)("UpButton", upButton)("DownButton", downButton);
    bind("OnUp", &ScrollButtonBehaviour::OnUp)("OnDown", &ScrollButtonBehaviour::OnDown);
    if (!grid || !view) return;
    grid->LaidOut.Connect(this, &ScrollButtonBehaviour::Refresh);
    view->LaidOut.Connect(this, &ScrollButtonBehaviour::ShowWays);
    view->Moved.Connect(this, &ScrollButtonBehaviour::ShowWays);
}

// Whatever waits for the player can be seen. All others keep their places: the hand remembers them.
void ScrollButtonBehaviour::Sort() {
    // Taken once, before the first SetIndex: afterwards the children may no longer stand in the
    // order of the layout.
    if (buttons.empty()) std::ranges::copy(grid->Host().Children(), std::back_inserter(buttons));
    const auto rank = [this](size_t place) {
        const auto* live = buttons[place]->Get<LiveButtonBase>();
        // False sorts before true: active and waiting ones come first, then the other active ones,
        // then the hidden.
        return std::tuple(!buttons[place]->Active(), !(live && live->Waits()));
    };
    std::vector<size_t> order(buttons.size());
    std::iota(order.begin(), order.end(), 0);
    std::ranges::stable_sort(order, {}, rank);
    // The first three go back to the order of the layout. If of five active buttons only number 4
    // waits, 4 0 1 2 3 becomes 0 1 4 2 3.
    std::ranges::sort(order | std::views::take(MostAtOnce));
    for (size_t place = 0; place < order.size(); ++place) {
        SceneObject& button = *buttons[order[place]];
        if (button.Index() != place) button.SetIndex(place);
    }
}

void ScrollButtonBehaviour::Refresh() {
    Sort();
    const std::vector<Widget*> buttons = grid->Items();
    const size_t before = std::exchange(activeButtonCount, buttons.size());
    // The same number needs no new height, and the player's place in the column is kept.
    if (before == buttons.size()) return;
    if (before < buttons.size()) {
        untilSeen.Stop();  // Another one has come up a moment ago.
        untilSeen = IgnoreFirstTaps(grid->Host());
    }
    const bool scrolls = buttons.size() > MostAtOnce;
    background->SetShown(scrolls);
    view->HitBox = scrolls;  // Else the park lies between the buttons.
    upButton->SetShown(scrolls);
    downButton->SetShown(scrolls);
    view->Hints.MaxHeight.reset();
    if (scrolls) {
        const auto most = static_cast<float>(MostAtOnce);
        // Room for three buttons and the two gaps between them, by the size of the first: 100 high
        // with gaps of 10 and a padding of 5 gives 325.
        view->Hints.MaxHeight =
            most * buttons.front()->PreferredSize().y + (most - 1) * grid->Gap.y + grid->Padding.Top;
    }
    view->MarkChanged();
    view->SetOffset({});
}

void ScrollButtonBehaviour::ShowWays() {
    constexpr float Hair = 0.5F;  // Interface units.
    const auto offer = [](Button& button, bool hasMore) {
        button.SetUsable(hasMore);
        button.SetAlpha(hasMore ? 1.0F : 0.4F);
    };
    offer(*upButton, view->Offset().y > Hair);
    offer(*downButton, view->Offset().y < view->Farthest().y - Hair);
}

// Also on its way, or left between two buttons by a finger, it comes to rest at one.
void ScrollButtonBehaviour::Scroll(int buttons) {
    // Needs more than three buttons, and the arrows are shown only then. With five and a farthest
    // offset of 220 a step is 110: from 150, one down rounds to step 1 and goes on to 220.
    const float step = view->Farthest().y / static_cast<float>(activeButtonCount - MostAtOnce);
    view->ScrollTo({0, step * (std::round(view->Offset().y / step) + static_cast<float>(buttons))});
}

}  // namespace Verantis::Core
