#include "park/view/pins/DynamicPins.h"

#include "core/ServiceLocator.h"
#include "core/ServiceManager.h"
#include "park/model/ParkService.h"

namespace Verantis::Pavilo {

static const Offer<DynamicPinManager> offer;

void DynamicPinManager::InitializeSelf() {
    Listen(parkService->getDynamicPins.OnComplete, &DynamicPinManager::Receive);
}

void DynamicPinManager::Receive(const Json& answer) {
    if (!answer) return;
    const Json pins = answer["dna"]["animal"];
    const auto entry = pins ? pins.As<VODynamicPinEntry>() : VODynamicPinEntry();
    std::vector<int> active = entry.SyncedPins;
    active.insert(active.end(), entry.NewPins.begin(), entry.NewPins.end());
    bus->Publish(ChangeDnaPinsMessage(this, active, entry.DeletedPins));
}

}  // namespace Verantis::Pavilo
