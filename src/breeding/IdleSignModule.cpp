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

struct Works {
    int Ends = 0;  // Still to come: of work, and of the rest after it.
    bool SomebodyIdles = false;
};

Works InStation() {
    const Service<IBreedingManager> station;
    const bool hasPair = std::ranges::any_of(GetEnclosuresForBreeding(), [](const GameEntityPointer& enclosure) {
        const auto* place = enclosure->GetModule<EnclosureBreedingModule>();
        return place && place->IsBreedingPossible() == BreedingState::Possible;
    });
    Works works{.SomebodyIdles = hasPair && station->FreePlace()};
    for (const BreedingSlotModel& place : station->SlotModels()) {
        works.Ends += place.IsActive() ? 2 : place.IsOnCooldown() ? 1 : 0;
    }
    return works;
}

// Who rests has just brought something. The laboratory may lack bones: its staff doesn't call for more.
Works InMuseum() {
    using enum MuseumSlotState;
    const Service<MuseumManager> museum;
    Works works;
    for (const auto* staff : {&museum->FossilSlotModels(), &museum->DnaSlotModels()}) {
        for (const MuseumSlotModel& person : *staff) {
            const MuseumSlotState state = person.State();
            works.Ends += state == Occupied ? 2 : state == Paused ? 1 : 0;
            works.SomebodyIdles |= state == Paused || (state == Free && person.IsExplorer());
        }
    }
    return works;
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
    if (works.Ends < std::exchange(ends, works.Ends)) seen = false;
    const bool isShown = works.SomebodyIdles && !seen && !building->Data().UnderConstruction();
    isShown ? pins->ShowPin(pin) : pins->HidePin(pin);
}

void IdleSignModule::CommitPinAction(const std::string& tapped) {
    if (tapped != pin) return;
    const Service<IMessageBus> bus;
    isMuseum ? bus->Publish(OpenWindow<MuseumWindow>(this)) : bus->Publish(OpenWindow<BreedingWindow>(this));
}

}  // namespace Verantis::Pavilo
