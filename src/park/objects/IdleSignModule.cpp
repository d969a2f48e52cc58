/*
 * Shows a pin over a building when work could start there, and opens the matching window when that
 * pin is tapped. A static table ties each supported building type to its pin, its idle check and
 * its window. Game ticks and closing windows both lead to Refresh(), which asks the check again.
 * No result is remembered between calls, so the pin follows the managers and slots as they are at
 * that moment.
 */
#include "park/objects/IdleSignModule.h"

#include <algorithm>

#include "breeding/BreedingManager.h"
#include "breeding/EnclosureBreedingModule.h"
#include "breeding/museum/MuseumManager.h"
#include "core/ServiceLocator.h"
#include "park/model/ModuleOf.h"
#include "park/model/ParkMessages.h"
#include "park/objects/BuildingDataProvider.h"
#include "park/staff/EmployeeCardInfo.h"
#include "park/staff/EmployeeManager.h"
#include "ui/windows/Navigate.h"

namespace Verantis::Pavilo {

// Declared only, because the table needs nothing but their type ids.
class BreedingWindow;
class EmployeeWindow;
class MuseumWindow;

namespace {

bool IsPairReady() {
    // Both are required: an enclosure whose pair can breed, and a free place to do it.
    const bool hasPair = std::ranges::any_of(GetEnclosuresForBreeding(), [](const GameEntityPointer& enclosure) {
        const auto* place = enclosure->GetModule<EnclosureBreedingModule>();
        return place && place->IsBreedingPossible() == BreedingState::Possible;
    });
    return hasPair && Service<IBreedingManager>()->FreePlace();
}

// Explorers always find something. The laboratory may lack bones.
bool AreExplorersReady() {
    const Service<MuseumManager> museum;
    // One exhibit that is unlocked and has usable DNA is enough for the laboratory; slots for
    // fossils do not depend on it.
    const bool hasBones = std::ranges::any_of(museum->EraSlotModels(), [](const EraSlotModel& exhibit) {
        return !exhibit.IsDnaLocked() && exhibit.IsDnaUsable();
    });
    return std::ranges::any_of(museum->FossilSlotModels(), &MuseumSlotModel::MayTakeTask) ||
           (hasBones && std::ranges::any_of(museum->DnaSlotModels(), &MuseumSlotModel::MayTakeTask));
}

// Anybody while the office is empty, so that the player finds it; then whoever works for a card.
bool IsEmployeeReady() {
    const Service<IEmployeeManager> staff;
    const auto& places = staff->GetEmployeeSlots();
    const auto isFree = [](const EmployeeSlotPointer& slot) { return !slot->Locked && !slot->Employee; };
    const auto isTaken = [](const EmployeeSlotPointer& slot) { return slot->Employee != nullptr; };
    const auto hasCard = [](const EmployeePointer& offer) { return EmployeeCardInfo::FindCardFor(*offer) != nullptr; };
    // A free place is needed in either case. With one place taken and one free, the pin depends on
    // an employee having a card; with none taken, it shows without looking at the offers. If the
    // places without an employee are locked, it stays hidden.
    return std::ranges::any_of(places, isFree) &&
           (std::ranges::none_of(places, isTaken) || std::ranges::any_of(staff->GetEmployees(), hasCard));
}

}  // namespace

// One row of the table. The check is a plain function pointer, so it cannot capture anything and
// has to fetch its services itself.
struct IdleSignModule::Kind {
    BuildingType Type;
    const char* Pin;
    bool (*IsIdle)();
    TypeId Window;
};

const IdleSignModule::Kind* IdleSignModule::Find(BuildingType type) {
    using enum BuildingType;
    // Static, since modules keep references to these rows for as long as they live. A new row is
    // picked up by IsFor() too, and with it by the building factory.
    static const Kind kinds[] = {
        {Breeding, ContextMenuIcons::Breeding, IsPairReady, TypeId::Of<BreedingWindow>()},
        {Museum, ContextMenuIcons::Museum, AreExplorersReady, TypeId::Of<MuseumWindow>()},
        {Administration, ContextMenuIcons::Administration, IsEmployeeReady, TypeId::Of<EmployeeWindow>()}};
    const auto* found = std::ranges::find(kinds, type, &Kind::Type);
    return found == std::end(kinds) ? nullptr : found;
}

bool IdleSignModule::IsFor(BuildingType type) { return Find(type) != nullptr; }

// The type must have a row in the table, so ask IsFor() first.
IdleSignModule::IdleSignModule(BuildingDataProvider& building)
    : building(&building), kind(Need(Find(building.Type()))) {
    const Service<IMessageBus> bus;
    bus->Subscribe<GameTickMessage>(this, &IdleSignModule::Refresh);
    bus->Subscribe<WindowClosedMessage>(this, &IdleSignModule::Refresh);  // The player may have changed it there.
}

void IdleSignModule::Refresh() {
    auto* pins = ModuleOf<PinModule>(Owner);
    // Before the back end knows the building, the pin is left as it is.
    if (!pins || !building || !building->IsServerKnown()) return;
    // A building under construction shows no sign, and its check is not even run.
    const bool isShown = !building->Data().UnderConstruction() && kind.IsIdle();
    isShown ? pins->ShowPin(kind.Pin) : pins->HidePin(kind.Pin);
}

void IdleSignModule::CommitPinAction(const std::string& tapped) {
    // The name is compared because the building can carry pins other than this one.
    if (tapped == kind.Pin) Service<IMessageBus>()->Publish(Navigate(this, kind.Window, NavigateAction::Show));
}

}  // namespace Verantis::Pavilo
