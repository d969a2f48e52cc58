/*
 * Finds and switches the toggles below this view, whose filters lie in the
 * CardConfigurationComponent beside each toggle. The view stores no choice of its own: every query
 * gathers the toggles anew and asks them for their state.
 */
#include "cards/CardFilterList.h"

#include <algorithm>

#include "cards/CardConfigurationComponent.h"
#include "engine/layout/Bindings.h"
#include "engine/layout/Views.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Image.h"

namespace Verantis::Pavilo {

static const Views<CardFilterList> knownCardFilterList;

std::vector<Toggle*> CardFilterList::FilterOptions() const { return Host().GetAllBelow<Toggle>(true); }

const CardFilter& CardFilterList::FilterOf(const SceneObject& control) {
    return Need(control.Get<CardConfigurationComponent>()).Filter;
}

Toggle* CardFilterList::Find(const CardFilter& filter) const {
    Toggle* similar = nullptr;
    for (Toggle* option : FilterOptions()) {
        const CardFilter& offered = FilterOf(option->Host());
        // An exact match wins wherever it stands; otherwise the first similar button is taken.
        if (offered == filter) return option;
        const bool fits = filter.Category == 0 || offered.Category == 0 || (offered.Category & filter.Category) != 0;
        if (!similar && fits && Overlaps(offered.Type, filter.Type)) similar = option;
    }
    return similar;
}

Toggle& CardFilterList::Chosen() const {
    const std::vector<Toggle*> options = FilterOptions();
    const auto chosen = std::ranges::find_if(options, &Toggle::Value);
    // The list needs at least one toggle, since front() has nothing to return from an empty one.
    return chosen == options.end() ? *options.front() : **chosen;
}

bool CardFilterList::ActivateFilterButton(const CardFilter& filter) {
    if (!Host().Active()) return false;
    // Without a fitting button the choice stays as it is, and the result is still true.
    if (Toggle* option = Find(filter)) option->SetValue(true);
    return true;
}

std::string CardFilterList::GetCurrentSprite() const {
    for (Toggle* option : FilterOptions()) {
        if (!option->Value()) continue;
        for (const Image* image : option->Host().GetAllBelow<Image>(true)) {
            // Pictures without "icon" in their name, such as a background, are passed over.
            if (image->SpriteName().find("icon") != std::string::npos) return image->SpriteName();
        }
    }
    return "";
}

}  // namespace Verantis::Pavilo
