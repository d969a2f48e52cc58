/*
 * Keeps the list of the park's static buildings and answers questions about them by type, id or
 * level. The list travels over the bus: an answer of the service, or a single changed building, is
 * published as a message, and the manager's own listener stores what that message carries. Until
 * the first one arrives the list is unset, and lookups give null or no level.
 */
#include "breeding/slots/StaticBuildings.h"

#include <algorithm>

#include "core/ServiceManager.h"

namespace Verantis::Pavilo {

static const Offer<StaticBuildingService> offerOfService;
static const Offer<StaticBuildingManager> offer;
static const OfferAlias<IStaticBuildings, StaticBuildingManager> alias;

void VOStaticBuilding::Fields(JsonFields& json) {
    VOParkObject::Fields(json);
    json("building_type", BuildingType)("condition", Condition)("counter", Counter)("created", CreationDate);
    json("enclosure_building_instance_id", EnclosureBuildingInstanceId);
    json("level", Level)("level_xp", LevelXp)("xp", Xp);
}

StaticBuildingService::StaticBuildingService(IRemoteServices* remoting) : BaseService(remoting, "staticBuilding") {
    getStaticBuildings.OnlyLogFailures = true;  // The manager asks again.
}
StaticBuildingService::~StaticBuildingService() = default;

StaticBuildingManager::StaticBuildingManager(IMessageBus* bus, StaticBuildingService* service)
    : InitializableService(bus), service(service) {}

void StaticBuildingManager::InitializeSelf() {
    Listen<UpdateStaticBuildingsMessage>([this](const auto& message) { buildings = message.Buildings; });
    Listen(service->getStaticBuildings.OnComplete,
           [this](const auto& answer) { bus->Publish(UpdateStaticBuildingsMessage(this, answer)); });
    // Each failure plans another request 5 seconds later, so this goes on until an answer comes.
    // The listeners are set before the first request below.
    Listen(service->getStaticBuildings.OnError, [this] {
        constexpr double pause = 5;
        Start(RunAfter(RealSeconds(pause), [this] { service->getStaticBuildings(); }));
    });
    service->getStaticBuildings();
}

// The pointer leads into the stored list, so it must not be kept beyond the next update, which
// replaces that list.
const VOStaticBuilding* StaticBuildingManager::GetStaticBuildingByType(StaticBuildingType type) const {
    if (!buildings) return nullptr;
    const auto found = std::ranges::find(*buildings, type, &VOStaticBuilding::Type);
    return found == buildings->end() ? nullptr : &*found;
}

const VOStaticBuilding* StaticBuildingManager::GetStaticBuildingById(const std::string& id) const {
    // These ids are not quite the names in the enum's table: the station is "breeding" here but
    // "building_breeding" there.
    if (id == "building_museum") return GetStaticBuildingByType(StaticBuildingType::Museum);
    if (id == "breeding") return GetStaticBuildingByType(StaticBuildingType::BreedingStation);
    return nullptr;
}

std::optional<int> StaticBuildingManager::GetLevel(const std::string& buildingId) const {
    const VOStaticBuilding* building = GetStaticBuildingById(buildingId);
    return building ? std::optional(building->Level) : std::nullopt;
}

void StaticBuildingManager::UpdateStaticBuilding(const VOStaticBuilding& building) {
    // Without a list there is nothing to merge into, and publishing this building alone would make
    // the other look absent.
    if (!buildings) return;
    std::vector<VOStaticBuilding> changed = *buildings;
    const auto old = std::ranges::find(changed, building.Type(), &VOStaticBuilding::Type);
    // A museum of level 4 replaces the one of level 3 and moves to the end; the station stays as
    // it was.
    if (old != changed.end()) changed.erase(old);
    changed.push_back(building);
    bus->Publish(UpdateStaticBuildingsMessage(this, changed));
}

}  // namespace Verantis::Pavilo
