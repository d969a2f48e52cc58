#pragma once

#include <optional>
#include <string>
#include <vector>

#include "core/Initializer.h"
#include "park/buildings/StaticBuildingRecords.h"
#include "store/PriceConditions.h"

// The breeding station and the museum: every park has each of them once, and they grow instead of being built again.
namespace Verantis::Pavilo {

class StaticBuildingService;

class StaticBuildingManager : public InitializableService, public IStaticBuildings {
public:
    StaticBuildingManager(IMessageBus* bus, StaticBuildingService* service);
    InitPriority Priority() const override { return InitPriority::PostInit; }

    // Null when the park has none, or nobody knows yet.
    const VOStaticBuilding* GetStaticBuildingByType(StaticBuildingType type) const;
    const VOStaticBuilding* GetStaticBuildingById(const std::string& id) const;  // "building_museum" or "breeding"
    std::optional<int> GetLevel(const std::string& buildingId) const override;

    void UpdateStaticBuilding(const VOStaticBuilding& building);  // As it came with an answer.

protected:
    void InitializeSelf() override;
    void DeInitializeSelf() override { buildings.reset(); }

private:
    StaticBuildingService* service;
    std::optional<std::vector<VOStaticBuilding>> buildings;
};

}  // namespace Verantis::Pavilo
