/*
 * Binds the records to the back end's JSON keys, with extra readers for values that need checking
 * or rounding. The Fields of a derived record first call those of its base, so id, cell and flip
 * are handled in one place, and then add their own keys.
 */
#include "park/model/ParkRecords.h"

#include <algorithm>
#include <cmath>

#include "core/Logger.h"
#include "engine/data/Hash.h"

namespace Verantis::Pavilo {

namespace {

// A broken shape costs the enclosure its extensions, not its place.
std::optional<CellSet> ReadShape(const Json& json) {
    constexpr size_t MostCells = 10000;
    constexpr int LongestSide = 1000;
    // Empty text means no shape and isn't worth a warning.
    if (json.Text().empty()) return {};
    const std::optional<std::string> bytes = FromBase64(json.Text());
    // A failed step leaves shape empty, and the single test below then catches bad Base64, bad
    // cell data and shapes beyond the limits alike.
    std::optional<CellSet> shape = bytes ? CellSet::Deserialize(*bytes) : std::nullopt;
    const Rectangle2D bounds = shape ? shape->Bounds() : Rectangle2D{};
    // The count alone isn't enough: two cells 5000 apart are few, but their bounds are too long.
    const bool sized = std::max(bounds.Width, bounds.Height) <= LongestSide;
    if (shape && !shape->Empty() && shape->Count() <= MostCells && sized) return shape;
    Logger::Log("[Park]The shape of an enclosure is broken", LogLevel::Warning);
    return {};
}

// Also of fractions.
DeltaTime ReadMoment(const Json& json) { return DeltaTime(std::ceil(json.Number())); }

}  // namespace

void VOParkObject::Fields(JsonFields& json) { json("id", Id)("cell_x", CellX)("cell_y", CellY)("flipped", Flipped); }

void VOAnimal::Fields(JsonFields& json) {
    VOParkObject::Fields(json);
    json("animal_id", AnimalId)("enclosure_instance_id", EnclosureInstanceId);
    json("enclosure_building_instance_id", EnclosureBuildingInstanceId)("gender", Gender);
    json("current_food", CurrentFood)("current_care", CurrentCare)("current_fun", CurrentFun);
    json("adult_date", AdultDate)("adult_date_delta", AdultTime, DeltaTime::Read);
}

void VOBuilding::Fields(JsonFields& json) {
    VOParkObject::Fields(json);
    json("building_id", BuildingId)("enclosure_building_instance_id", EnclosureBuildingInstanceId);
    json("completion_delta_time", CompletionTime, DeltaTime::Read);
    json("next_acc_delta_time", AccelerationTime, DeltaTime::Read)("money", Money)("fillage", Fillage);
}

void VODecoration::Fields(JsonFields& json) {
    VOParkObject::Fields(json);
    json("decoration_id", DecorationId)("enclosure_building_instance_id", EnclosureBuildingInstanceId);
    json("current_water", CurrentWater);
}

void VOEnclosureDecoration::Fields(JsonFields& json) {
    VODecoration::Fields(json);
    // The base already binds DecorationId to "decoration_id"; here it gets a second key for the
    // same member.
    json("enclosure_decoration_id", DecorationId)("enclosure_instance_id", EnclosureInstanceId);
}

void VOEnclosure::Fields(JsonFields& json) {
    VOParkObject::Fields(json);
    // The keys must match the back end letter for letter, "attachement_count" included.
    json("enclosure_id", EnclosureId)("attachement_count", AttachmentCount);
    json("enclosure_building_instance_id", EnclosureBuildingInstanceId)("game_object_data", Shape, ReadShape);
}

void VOEnclosureObject::Fields(JsonFields& json) {
    VOParkObject::Fields(json);
    json("enclosure_object_id", EnclosureObjectId)("enclosure_instance_id", EnclosureInstanceId)("charges", Charges);
}

void VOEnclosureBuilding::Fields(JsonFields& json) {
    VOParkObject::Fields(json);
    json("enclosure_building_id", BuildingId);
}

void VOLandmark::Fields(JsonFields& json) {
    VOParkObject::Fields(json);
    json("landmark_id", LandmarkId)("park_id", ParkId);
    // ReadMoment rounds up, so 12.2 becomes 13 and the reward isn't taken to be due too early.
    json("reward_delta_time", RewardTime, ReadMoment)("charges_left", Charges);
}

void VONpc::Fields(JsonFields& json) {
    VOParkObject::Fields(json);
    json("npc_id", NpcId)("cooldown_expires_delta", CooldownTime, DeltaTime::Read);
}

void VOPark::Fields(JsonFields& json) {
    // The park is itself a record with id and cell, like the objects in it.
    VOParkObject::Fields(json);
    json("cell_width", CellWidth)("cell_height", CellHeight)("user_id", UserId);
    // This sum can lag behind what the player has collected, which is why ResizePark compares it
    // with the old one.
    json("money", Money)("expansions", Expansions)("waste", Waste)("name", Name);
    json("simulated_until", SimulatedUntil);
}

}  // namespace Verantis::Pavilo
