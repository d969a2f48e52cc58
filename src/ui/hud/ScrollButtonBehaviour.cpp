#include "ui/hud/ScrollButtonBehaviour.h"

#include "engine/layout/Bindings.h"
#include "engine/layout/Views.h"

namespace Verantis::Core {

namespace {

constexpr size_t MostAtOnce = 3;

}  // namespace

static const Views<ScrollButtonBehaviour> knownScrollButtonBehaviour;

void ScrollButtonBehaviour::Bind(Bindings& bind) {
    bind("View", view)("Grid", grid)("Background", background)("UpButton", upButton)("DownButton", downButton);
    bind("OnUp", &ScrollButtonBehaviour::OnUp)("OnDown", &ScrollButtonBehaviour::OnDown);
    if (grid) grid->LaidOut.Connect(this, &ScrollButtonBehaviour::Refresh);
}

void ScrollButtonBehaviour::Refresh() {
    const std::vector<Widget*> buttons = grid->Items();
    if (std::exchange(activeButtonCount, buttons.size()) == buttons.size()) return;
    const bool scrolls = buttons.size() > MostAtOnce;
    background->SetShown(scrolls);
    upButton->SetShown(scrolls);
    downButton->SetShown(scrolls);
    view->Hints.MaxHeight.reset();
    if (scrolls) {
        const auto most = static_cast<float>(MostAtOnce);
        view->Hints.MaxHeight =
            most * buttons.front()->PreferredSize().y + (most - 1) * grid->Gap.y + grid->Padding.Top;
    }
    view->MarkChanged();
    view->SetOffset({});
}

void ScrollButtonBehaviour::Scroll(int buttons) {
    const float step = view->Farthest().y / static_cast<float>(activeButtonCount - MostAtOnce);
    view->ScrollTo({0, view->Offset().y + step * static_cast<float>(buttons)});
}

}  // namespace Verantis::Core
