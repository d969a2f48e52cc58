/*
 * Turns the back end's answers about animals' samples into ChangeDnaPinsMessage, without those
 * just taken. Clicks add an id to taken, a refusal removes it and asks for a refresh, and each
 * usable answer prunes the set.
 */
#include "park/view/pins/DynamicPins.h"

#include "core/ServiceLocator.h"
#include "core/ServiceManager.h"
#include "engine/base/Contains.h"
#include "park/model/ParkService.h"

namespace Verantis::Pavilo {

static const Offer<DynamicPinManager> offerDynamicPinManager;

void DynamicPinManager::InitializeSelf() {
    Listen(parkService->getDynamicPins.OnComplete, &DynamicPinManager::Receive);
    Listen<DynamicPinClickedMessage>([this](const auto& message) { taken.insert(message.AnimalId); });
    Listen<DynamicPinRefusedMessage>([this](const auto& message) {
        taken.erase(message.AnimalId);
        RefreshAtNextTick();
    });
}

void DynamicPinManager::RefreshAll() { parkService->getDynamicPins(true); }

void DynamicPinManager::Receive(const Json& answer) {
    if (!answer) return;
    const Json pins = answer["dna"]["animal"];
    const auto entry = pins ? pins.As<VODynamicPinEntry>() : VODynamicPinEntry();
    // Samples travel some seconds: until then the back end goes on telling of their pins.
    std::erase_if(taken, [&](int id) { return !Contains(entry.SyncedPins, id); });
    // With 4 and 5 synced and 5 and 9 in taken, 9 has just been forgotten, 5 is left out, and 4
    // goes out as active, followed by the new pins.
    std::vector<int> active = entry.SyncedPins;
    std::erase_if(active, [this](int id) { return taken.contains(id); });
    active.insert(active.end(), entry.NewPins.begin(), entry.NewPins.end());
    bus->Publish(ChangeDnaPinsMessage(this, active, entry.DeletedPins));
}

}  // namespace Verantis::Pavilo
