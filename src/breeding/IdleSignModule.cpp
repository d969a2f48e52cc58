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

struct Works {
    ptrdiff_t Running = 0;
    bool MayBegin = false;  // Another one.
};

Works InStation() {
    const Service<IBreedingManager> station;
    const bool hasPair = std::ranges::any_of(GetEnclosuresForBreeding(), [](const GameEntityPointer& enclosure) {
        const auto* place = enclosure->GetModule<EnclosureBreedingModule>();
        return place && place->IsBreedingPossible() == BreedingState::Possible;
    });
    return {std::ssize(station->GetAllBreedingsInProcess()), hasPair && station->FreePlace()};
}

Works InMuseum() {
    const auto& explorers = Service<MuseumManager>()->FossilSlotModels();
    return {std::ranges::count(explorers, MuseumSlotState::Occupied, &MuseumSlotModel::State),
            std::ranges::any_of(explorers, &MuseumSlotModel::MayTakeTask)};
}

}  // namespace

IdleSignModule::IdleSignModule(BuildingDataProvider& building)
    : building(&building),
      isMuseum(building.Type() == BuildingType::Museum),
      pin(isMuseum ? ContextMenuIcons::Museum : ContextMenuIcons::Breeding) {
    const Service<IMessageBus> bus;
    bus->Subscribe<GameTickMessage>(this, &IdleSignModule::Refresh);
    const auto look = [this](const auto& message) {
        if (message.WindowType != (isMuseum ? TypeId::Of<MuseumWindow>() : TypeId::Of<BreedingWindow>())) return;
        seen = true;
        Refresh();
    };
    bus->Subscribe<WindowOpenedMessage>(this, look);
    bus->Subscribe<WindowClosedMessage>(this, look);
}

void IdleSignModule::Refresh() {
    auto* pins = ModuleOf<PinModule>(Owner);
    if (!pins || !building || !building->IsServerKnown()) return;
    const Works works = isMuseum ? InMuseum() : InStation();
    if (works.Running < std::exchange(running, works.Running)) seen = false;
    const bool isShown = works.MayBegin && !seen && !building->Data().UnderConstruction();
    isShown ? pins->ShowPin(pin) : pins->HidePin(pin);
}

void IdleSignModule::CommitPinAction(const std::string& tapped) {
    if (tapped != pin) return;
    const Service<IMessageBus> bus;
    isMuseum ? bus->Publish(OpenWindow<MuseumWindow>(this)) : bus->Publish(OpenWindow<BreedingWindow>(this));
}

}  // namespace Verantis::Pavilo
