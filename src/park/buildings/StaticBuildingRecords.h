/*
 * Describes a static building as the backend sends it: the fields of a park object plus level and
 * experience. The kind arrives as text and is turned into the enum on demand.
 */
#pragma once

#include <optional>
#include <string>

#include "park/model/ParkRecords.h"

namespace Verantis::Pavilo {

enum class StaticBuildingType { None = 0, BreedingStation = 1, Museum = 2 };
// Names and values pair up by position, so both lists must change together.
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

    // Text that the table doesn't know becomes None instead of an error.
    StaticBuildingType Type() const {
        return ParseEnum<StaticBuildingType>(BuildingType).value_or(StaticBuildingType::None);
    }
    void Fields(JsonFields& json) override;
};

}  // namespace Verantis::Pavilo
