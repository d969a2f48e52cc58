#include "cards/CardFilterList.h"

#include "cards/CardConfigurationComponent.h"
#include "engine/layout/Bindings.h"
#include "engine/layout/Layouts.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Image.h"

namespace Verantis::Pavilo {

static const Views<CardFilterList> known;

std::vector<Toggle*> CardFilterList::FilterOptions() const { return Host().GetAllBelow<Toggle>(true); }

const CardFilter& CardFilterList::FilterOf(const SceneObject& control) {
    return Need(control.Get<CardConfigurationComponent>()).Filter;
}

// Buttons of one group switch each other off: the first that fits stays on.
bool CardFilterList::ActivateFilterButton(const CardFilter& filter) {
    if (!Host().Active()) return false;
    for (Toggle* option : FilterOptions()) {
        const CardFilter& offered = FilterOf(option->Host());
        const bool isAll = filter.Type == CardType::Unknown && offered.Type == CardType::Unknown;
        if (!isAll && !Overlaps(filter.Type, offered.Type)) continue;
        option->SetValue(true);
        break;
    }
    return true;
}

std::string CardFilterList::GetCurrentSprite() const {
    for (Toggle* option : FilterOptions()) {
        if (!option->Value()) continue;
        for (const Image* image : option->Host().GetAllBelow<Image>(true)) {
            if (image->SpriteName().find("icon") != std::string::npos) return image->SpriteName();
        }
    }
    return "";
}

}  // namespace Verantis::Pavilo
