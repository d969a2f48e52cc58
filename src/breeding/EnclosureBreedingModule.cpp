/*
 * Answers whether an enclosure's animals could breed, are breeding or rest, and shows a pin to
 * match. The queries build on CurrentBreeding, which looks the enclosure up among the breeding
 * manager's slots at each call, so no result is stored here. The pin follows when Refresh is
 * called, not by itself; tapping it leads to the breeding window, as does the menu button.
 */
#include "breeding/EnclosureBreedingModule.h"

#include <algorithm>

#include "breeding/BreedingManager.h"
#include "breeding/BreedingWindowAction.h"
#include "core/ServiceLocator.h"
#include "park/objects/EnclosureContainerModule.h"
#include "park/objects/EnclosureDataProvider.h"

namespace Verantis::Pavilo {

static constexpr const char* BreedingPin = "breed_sign_n";

std::optional<BreedingSlotModel> EnclosureBreedingModule::CurrentBreeding() const {
    const Service<IBreedingManager> manager;
    const auto* data = Owner->GetModule<EnclosureDataProvider>();
    if (!manager || !data || !data->IsServerKnown()) return {};
    const auto& models = manager->SlotModels();
    const auto found = std::ranges::find_if(models, [data](const BreedingSlotModel& model) {
        // The busy test stands first because Slot() is dereferenced after it.
        return model.IsBusy() && model.Slot()->EnclosureInstanceId == data->Id();
    });
    // Returns a copy, so the result does not depend on the manager's list afterwards.
    return found == models.end() ? std::nullopt : std::optional(*found);
}

bool EnclosureBreedingModule::IsBreeding() const {
    const auto breeding = CurrentBreeding();
    return breeding && breeding->IsActive();
}

bool EnclosureBreedingModule::IsResting() const {
    const auto breeding = CurrentBreeding();
    return breeding && breeding->IsOnCooldown();
}

BreedingState EnclosureBreedingModule::IsBreedingPossible() const {
    // A busy slot outranks the animal count; if it is not active, it counts as on cooldown.
    if (const auto breeding = CurrentBreeding()) {
        return breeding->IsActive() ? BreedingState::InProgress : BreedingState::OnCooldown;
    }
    const auto* contents = Owner->GetModule<EnclosureContainerModule>();
    if (!contents || !contents->GetAnyAnimal()) return BreedingState::NoAnimals;
    // One grown animal gives NotEnoughAnimals, two that make no couple give NoCouple.
    if (contents->GetGrownAnimalsCount() < 2) return BreedingState::NotEnoughAnimals;
    return contents->IsCoupleAvailable() ? BreedingState::Possible : BreedingState::NoCouple;
}

void EnclosureBreedingModule::Refresh() {
    auto* pins = Owner->GetModule<PinModule>();
    if (!pins) return;
    // A busy slot is enough for the sign, so it stays through the cooldown too.
    CurrentBreeding() ? pins->ShowPin(BreedingPin) : pins->HidePin(BreedingPin);
}

void EnclosureBreedingModule::CommitPinAction(const std::string& pin) {
    if (pin == BreedingPin) OpenBreedingWindow(this, Owner);
}

ContextMenuButtonConfig EnclosureBreedingModule::GetSpecialButton() { return BreedingMenuButton(Owner); }

}  // namespace Verantis::Pavilo
