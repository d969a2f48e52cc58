// What the menu around an animal offers.

#include "breeding/BreedingWindowAction.h"
#include "core/ILocalization.h"
#include "core/ServiceLocator.h"
#include "engine/base/Contains.h"
#include "park/model/ModuleOf.h"
#include "park/objects/AnimalDataProvider.h"
#include "park/objects/EnclosureContainerModule.h"
#include "park/view/menu/ContextMenuBase.h"

namespace Verantis::Pavilo {

// Each click looks up the enclosure object anew, so one placed or removed while the menu is open
// counts. The delegates hold a bare pointer to this animal, so they must not be called after it is
// gone. Progress turns the level from 0 to 100 into a share: a level of 40 gives 0.4.
std::vector<ContextMenuButtonConfig> AnimalDataProvider::GetButtonConfig() {
    std::vector<ContextMenuButtonConfig> buttons;
    for (const AnimalNeed* need : AnimalNeed::All) {
        const bool isNeeded = MayHandleNeed(*need);
        buttons.push_back({
            .Icon = need->Icon,
            .ClickDelegate = [this, need](auto&) { HandleNeed(*need, FindEnclosureObjectId(need->ServedBy)); },
            .Enabled = isNeeded,
            .ToolTip = Loca::Get(isNeeded ? need->ToolTip : "tt_context_menu_animal_not_needed"),
            .CloseOnClick = false,
            .Progress = Data().*(need->Level) / 100,
        });
    }
    return buttons;
}

std::vector<AnimalDataProvider*> AnimalDataProvider::GrownCompanions() const {
    const EnclosureContainerModule* home = Home();
    auto others = home ? home->GetContainedModules<AnimalDataProvider>() : std::vector<AnimalDataProvider*>();
    // The animal itself drops out, so what is left is who would stay if it went. Without a home
    // the list is empty.
    std::erase_if(others, [this](const auto* other) { return other == this || other->IsBaby(); });
    return others;
}

// A pair must stay where something is bred, and babies stay with their family.
std::string AnimalDataProvider::WhyNotToRemove() const {
    const auto* breeding = ModuleOf<IBreedingPlace>(EnclosureEntity());
    const auto others = GrownCompanions();
    const auto stays = [&](AnimalGender gender) { return Contains(others, gender, &AnimalDataProvider::Gender); };
    // A male and a female must remain without this animal, during the rest after breeding too.
    // With two males and one female, either male may go but the female may not.
    const bool isNeeded = breeding && (breeding->IsBreeding() || breeding->IsResting()) &&
                          !(stays(AnimalGender::Male) && stays(AnimalGender::Female));
    if (isNeeded) return "tt_context_menu_animal_inventory_disabled_breeding";
    // Checked only when breeding does not already forbid it. An animal with no AdultTime, or
    // outside an enclosure, is not held back here, and the empty text means that nothing forbids
    // removal.
    const bool isGrowing = EnclosureEntity() && Data().AdultTime && !Data().AdultTime->Passed();
    return isGrowing ? "tt_context_menu_animal_inventory_disabled_baby" : "";
}

std::vector<ContextMenuBaseButtonConfig> AnimalDataProvider::GetBaseButtonConfigs() {
    auto buttons = BaseButtonsOf("animal");
    ForbidRemoval(buttons, WhyNotToRemove());
    return buttons;
}

ContextMenuButtonConfig AnimalDataProvider::GetSpecialButton() { return BreedingMenuButton(EnclosureEntity()); }

// Milder than WhyNotToRemove: resting does not count, and one other grown animal of the same
// gender is enough.
EntityRemovalCancelResult AnimalDataProvider::GetCancelResult() const {
    const auto* breeding = ModuleOf<IBreedingPlace>(EnclosureEntity());
    if (!breeding || !breeding->IsBreeding()) return {};
    if (Contains(GrownCompanions(), Gender(), &AnimalDataProvider::Gender)) return {};
    return {"cancel_result_scrollingmessage_needed_for_breeding"};
}

}  // namespace Verantis::Pavilo
