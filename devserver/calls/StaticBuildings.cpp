/*
 * Keeps level and experience of the buildings that each player has by nature. A building's record
 * is created when it is first asked for, by a client or by experience gained. Levels follow from
 * the experience alone and rise at once when it is granted, so the call for levelling up merely
 * reports the present state.
 */
#include "devserver/calls/StaticBuildings.h"

#include <algorithm>

namespace DevServer {

namespace {

constexpr int64_t HighestLevel = 6;
constexpr int64_t FirstLevelXp = 100;  // Each level takes as much more.

constexpr const char* BuildingTypes[] = {"building_breeding", "building_museum"};

// The experience at which a level begins: 0 for level 1, 100 for 2, 300 for 3, 600 for 4 and 1500
// for 6.
int64_t LevelStart(int64_t level) { return FirstLevelXp * level * (level - 1) / 2; }

}  // namespace

// The reference leads into the player's list. Don't keep it while asking for another type, since
// adding a record may move the others.
JsonObject& StaticBuilding(Request& request, const std::string& type) {
    JsonList& buildings = List(request.State(), "static_buildings");
    if (JsonObject* known = Find(buildings, "building_type", Json(type))) return *known;
    buildings.push_back(JsonObject{{"id", request.World.NewId()}, {"building_type", type}, {"level", 1}, {"xp", 0}});
    return buildings.back().as_object();
}

void GrantBuildingExperience(Request& request, const std::string& type, int64_t experience) {
    JsonObject& building = StaticBuilding(request, type);
    const int64_t xp = Whole(building, "xp") + experience;
    // One grant may bring several levels: 250 and 100 more make 350, which leads from level 1 to
    // 3. Experience goes on growing at the highest level.
    int64_t level = Whole(building, "level");
    while (level < HighestLevel && xp >= LevelStart(level + 1)) ++level;
    building["xp"] = xp;
    building["level"] = level;
}

JsonObject StaticBuildingAnswer(const JsonObject& building) {
    JsonObject answer = building;
    const int64_t level = Whole(building, "level");
    // At the highest level there is no next one, so both limits are 1500.
    const int64_t next = std::min(level + 1, HighestLevel);
    answer["level_xp"] = JsonObject{{"min", LevelStart(level)}, {"max", LevelStart(next)}};
    return answer;
}

static const Answers knownStaticBuildings([](Calls& calls) {
    calls.Add("staticBuilding", "getStaticBuildings", [](Request& request) {
        JsonList buildings;
        for (const char* type : BuildingTypes) {
            buildings.push_back(StaticBuildingAnswer(StaticBuilding(request, type)));
        }
        return buildings;
    });
    // Buildings grow by themselves with what they experience: nothing is left to do.
    calls.Add("staticBuilding", "levelUpStaticBuilding", [](Request& request, const std::string& type) {
        // Checked first, because StaticBuilding would create a record for whatever name it gets.
        if (std::ranges::find(BuildingTypes, type) == std::end(BuildingTypes))
            throw ServerException("There is no such building.");
        return StaticBuildingAnswer(StaticBuilding(request, type));
    });
});

}  // namespace DevServer
