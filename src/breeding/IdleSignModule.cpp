#include "breeding/IdleSignModule.h"

#include <algorithm>

#include "breeding/BreedingManager.h"
#include "breeding/EnclosureBreedingModule.h"
#include "breeding/museum/MuseumManager.h"
#include "core/ServiceLocator.h"
#include "engine/base/Contains.h"
#include "park/model/ModuleOf.h"
#include "park/model/ParkMessages.h"
#include "park/objects/BuildingDataProvider.h"
#include "ui/windows/Navigate.h"

namespace Verantis::Pavilo {

class BreedingWindow;
class MuseumWindow;

namespace {

enum class Work { None, Possible, Running };

Work InStation() {
    const Service<IBreedingManager> station;
    if (!station->GetAllBreedingsInProcess().empty()) return Work::Running;
    const bool hasPair = std::ranges::any_of(GetEnclosuresForBreeding(), [](const GameEntityPointer& enclosure) {
        const auto* place = enclosure->GetModule<EnclosureBreedingModule>();
        return place && place->IsBreedingPossible() == BreedingState::Possible;
    });
    return hasPair && station->FreePlace() ? Work::Possible : Work::None;
}

Work InMuseum() {
    const auto& explorers = Service<MuseumManager>()->FossilSlotModels();
    if (Contains(explorers, MuseumSlotState::Occupied, &MuseumSlotModel::State)) return Work::Running;
    return std::ranges::any_of(explorers, &MuseumSlotModel::MayTakeTask) ? Work::Possible : Work::None;
}

}  // namespace

IdleSignModule::IdleSignModule(BuildingDataProvider& building)
    : building(&building),
      pin(building.Type() == BuildingType::Museum ? ContextMenuIcons::Museum : ContextMenuIcons::Breeding) {
    Service<IMessageBus>()->Subscribe<GameTickMessage>(this, &IdleSignModule::Refresh);
}

void IdleSignModule::Refresh() {
    auto* pins = ModuleOf<PinModule>(Owner);
    if (!pins || !building || !building->IsServerKnown()) return;
    const Work work = building->Data().UnderConstruction()       ? Work::None
                      : building->Type() == BuildingType::Museum ? InMuseum()
                                                                 : InStation();
    if (work == Work::Running) seen = false;
    work == Work::Possible && !seen ? pins->ShowPin(pin) : pins->HidePin(pin);
}

void IdleSignModule::CommitPinAction(const std::string& tapped) {
    if (tapped != pin) return;
    seen = true;
    const Service<IMessageBus> bus;
    const bool isMuseum = building->Type() == BuildingType::Museum;
    isMuseum ? bus->Publish(OpenWindow<MuseumWindow>(this)) : bus->Publish(OpenWindow<BreedingWindow>(this));
}

}  // namespace Verantis::Pavilo
