/*
 * Shows a pin over the breeding station or the museum while work could start there, and opens the
 * matching window when it is tapped. The building's type is read once, at construction, and picks
 * the pin, the readiness test and the window. Each game tick and each closed window runs Refresh,
 * which works the answer out anew.
 */
#include "breeding/IdleSignModule.h"

#include <algorithm>

#include "breeding/BreedingManager.h"
#include "breeding/EnclosureBreedingModule.h"
#include "breeding/museum/MuseumManager.h"
#include "core/ServiceLocator.h"
#include "park/model/ModuleOf.h"
#include "park/model/ParkMessages.h"
#include "park/objects/BuildingDataProvider.h"
#include "ui/windows/Navigate.h"

namespace Verantis::Pavilo {

class BreedingWindow;
class MuseumWindow;

namespace {

// A free place alone is not enough: some enclosure must answer Possible, so one that is breeding
// or on cooldown does not count.
bool IsPairReady() {
    const bool hasPair = std::ranges::any_of(GetEnclosuresForBreeding(), [](const GameEntityPointer& enclosure) {
        const auto* place = enclosure->GetModule<EnclosureBreedingModule>();
        return place && place->IsBreedingPossible() == BreedingState::Possible;
    });
    return hasPair && Service<IBreedingManager>()->FreePlace();
}

// Explorers always find something. The laboratory may lack bones.
bool IsStaffReady() {
    const Service<MuseumManager> museum;
    // Both tests are needed: an exhibit with an unknown fossil is not locked, yet its placeholder
    // card is not usable.
    const bool hasBones = std::ranges::any_of(museum->EraSlotModels(), [](const EraSlotModel& exhibit) {
        return !exhibit.IsDnaLocked() && exhibit.IsDnaUsable();
    });
    return std::ranges::any_of(museum->FossilSlotModels(), &MuseumSlotModel::MayTakeTask) ||
           (hasBones && std::ranges::any_of(museum->DnaSlotModels(), &MuseumSlotModel::MayTakeTask));
}

}  // namespace

// pin is chosen by isMuseum, which must stay declared before it: members are initialised in the
// order of their declaration.
IdleSignModule::IdleSignModule(BuildingDataProvider& building)
    : building(&building),
      isMuseum(building.Type() == BuildingType::Museum),
      pin(isMuseum ? ContextMenuIcons::Museum : ContextMenuIcons::Breeding) {
    const Service<IMessageBus> bus;
    bus->Subscribe<GameTickMessage>(this, &IdleSignModule::Refresh);
    bus->Subscribe<WindowClosedMessage>(this, &IdleSignModule::Refresh);  // The player may have changed it there.
}

void IdleSignModule::Refresh() {
    auto* pins = ModuleOf<PinModule>(Owner);
    // Until the building is known to the server, the pin is left as it is.
    if (!pins || !building || !building->IsServerKnown()) return;
    const bool isShown = !building->Data().UnderConstruction() && (isMuseum ? IsStaffReady() : IsPairReady());
    isShown ? pins->ShowPin(pin) : pins->HidePin(pin);
}

void IdleSignModule::CommitPinAction(const std::string& tapped) {
    if (tapped != pin) return;
    const Service<IMessageBus> bus;
    isMuseum ? bus->Publish(OpenWindow<MuseumWindow>(this)) : bus->Publish(OpenWindow<BreedingWindow>(this));
}

}  // namespace Verantis::Pavilo
