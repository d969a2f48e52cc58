/*
 * Keeps the list of the park's static buildings and answers questions about type, id and level
 * from it. The list is asked for once at the start, and the answer goes out as an
 * UpdateStaticBuildingsMessage. This manager hears its own message, and only there is the list
 * set, so other publishers of the message change it, too.
 */
#include "park/buildings/StaticBuildingManager.h"

#include <algorithm>

#include "core/ServiceLocator.h"
#include "core/ServiceManager.h"
#include "park/buildings/StaticBuildingMessages.h"
#include "park/buildings/StaticBuildingRecords.h"
#include "park/buildings/StaticBuildingService.h"

namespace Verantis::Pavilo {

static const Offer<StaticBuildingManager> offerStaticBuildingManager;
static const OfferAlias<IStaticBuildings, StaticBuildingManager> offerInterface;

StaticBuildingManager::StaticBuildingManager(IMessageBus* bus, StaticBuildingService* service)
    : InitializableService(bus), service(service) {}

void StaticBuildingManager::InitializeSelf() {
    // Both listeners stand before the call, so that no answer can come too early for them.
    Listen<UpdateStaticBuildingsMessage>([this](const auto& message) { buildings = message.Buildings; });
    Listen(service->getStaticBuildings.OnComplete,
           [this](const auto& answer) { bus->Publish(UpdateStaticBuildingsMessage(this, answer)); });
    service->getStaticBuildings();
}

// The pointer leads into the list and must not be kept beyond the next update.
const VOStaticBuilding* StaticBuildingManager::GetStaticBuildingByType(StaticBuildingType type) const {
    if (!buildings) return nullptr;
    const auto found = std::ranges::find(*buildings, type, &VOStaticBuilding::Type);
    return found == buildings->end() ? nullptr : &*found;
}

const VOStaticBuilding* StaticBuildingManager::GetStaticBuildingById(const std::string& id) const {
    if (id == "building_museum") return GetStaticBuildingByType(StaticBuildingType::Museum);
    if (id == "breeding") return GetStaticBuildingByType(StaticBuildingType::BreedingStation);
    return nullptr;
}

std::optional<int> StaticBuildingManager::GetLevel(const std::string& buildingId) const {
    const VOStaticBuilding* building = GetStaticBuildingById(buildingId);
    return building ? std::optional(building->Level) : std::nullopt;
}

// Works on a copy and swaps by type: breeding at level 2 and museum at 1, updated with breeding at
// 3, gives museum 1, breeding 3. Before the first list the update is dropped.
void StaticBuildingManager::UpdateStaticBuilding(const VOStaticBuilding& building) {
    if (!buildings) return;
    std::vector<VOStaticBuilding> changed = *buildings;
    const auto old = std::ranges::find(changed, building.Type(), &VOStaticBuilding::Type);
    if (old != changed.end()) changed.erase(old);
    changed.push_back(building);
    bus->Publish(UpdateStaticBuildingsMessage(this, changed));
}

}  // namespace Verantis::Pavilo
