#pragma once

#include <optional>
#include <string>
#include <vector>

#include "backend/JsonCall.h"
#include "core/Initializer.h"
#include "park/model/ParkRecords.h"
#include "store/PriceConditions.h"

// The breeding station and the museum: every park has each of them once, and they grow instead of being built again.
namespace Verantis::Pavilo {

enum class StaticBuildingType { None = 0, BreedingStation = 1, Museum = 2 };
inline const EnumTable& EnumTableOf(StaticBuildingType) {
    using enum StaticBuildingType;
    static const EnumTable table("none, building_breeding, building_museum", {None, BreedingStation, Museum});
    return table;
}

struct VOStaticBuilding : VOParkObject {
    struct LevelXpData {  // Where the level begins and ends.
        int Min = 0;
        int Max = 0;
        void Fields(JsonFields& json) { json("min", Min)("max", Max); }
    };

    std::string BuildingType;
    int Condition = 0;
    int Counter = 0;
    std::string CreationDate;
    std::optional<int> EnclosureBuildingInstanceId;  // The park object that stands for it.
    int Level = 0;
    LevelXpData LevelXp;
    int Xp = 0;

    StaticBuildingType Type() const {
        return ParseEnum<StaticBuildingType>(BuildingType).value_or(StaticBuildingType::None);
    }
    void Fields(JsonFields& json) override;
};

// After each change. Whoever publishes it sets the list.
struct UpdateStaticBuildingsMessage : MessageBase {
    std::vector<VOStaticBuilding> Buildings;
};

class StaticBuildingService : public BaseService {
public:
    explicit StaticBuildingService(IRemoteServices* remoting);
    ~StaticBuildingService() override;
    TsJsonCall<std::vector<VOStaticBuilding>()> getStaticBuildings{*this, "getStaticBuildings"};
    TsJsonCall<Json(std::string buildingType)> levelUpStaticBuilding{*this, "levelUpStaticBuilding"};
};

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
