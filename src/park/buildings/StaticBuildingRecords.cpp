/*
 * Binds the JSON names of a static building to its members, after those that every park object
 * has.
 */
#include "park/buildings/StaticBuildingRecords.h"

namespace Verantis::Pavilo {

void VOStaticBuilding::Fields(JsonFields& json) {
    VOParkObject::Fields(json);
    json("building_type", BuildingType)("condition", Condition)("counter", Counter)("created", CreationDate);
    json("enclosure_building_instance_id", EnclosureBuildingInstanceId);
    json("level", Level)("level_xp", LevelXp)("xp", Xp);
}

}  // namespace Verantis::Pavilo
