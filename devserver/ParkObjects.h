#pragma once

#include <cstdint>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "devserver/Json.h"

// What the server knows about the things that stand in parks. Their prototypes follow from the catalogue.
namespace DevServer {

class World;

// A cell of a park.
struct Place {
    int X = 0;
    int Y = 0;
    auto operator<=>(const Place&) const = default;
};
using Places = std::vector<Place>;
Places Rectangle(int x, int y, int width, int height);

struct ObjectKind {
    std::string_view Name;         // In actions: "createAnimal".
    std::string_view Prototypes;   // The list of its prototypes.
    std::string_view Records;      // The list of a park.
    std::string_view PrototypeId;  // The member of its records that names the prototype.
    bool InEnclosure = false;
};
inline constexpr ObjectKind Animals{"Animal", "animals", "animals", "animal_id", true};
inline constexpr ObjectKind Buildings{"Building", "buildings", "buildings", "building_id"};
inline constexpr ObjectKind Decorations{"Decoration", "decorations", "decorations", "decoration_id"};
inline constexpr ObjectKind Enclosures{"Enclosure", "enclosures", "enclosures", "enclosure_id"};
inline constexpr ObjectKind EnclosureDecorations{"EnclosureDecoration", "enclosureDecorations", "enclosure_decoration",
                                                 "decoration_id", true};
inline constexpr ObjectKind EnclosureObjects{"EnclosureObject", "enclosureObjects", "EnclosureObjects",
                                             "enclosure_object_id", true};
// Vivarium houses. Their tanks are enclosures that name their house.
inline constexpr ObjectKind EnclosureBuildings{"EnclosureBuilding", "enclosureBuildings", "EnclosureBuildings",
                                               "enclosure_building_id"};
inline constexpr ObjectKind Landmarks{"Landmark", "landmarks", "landmarks", "landmark_id"};
inline constexpr const ObjectKind* ObjectKinds[] = {
    &Animals,          &Buildings,          &Decorations, &Enclosures, &EnclosureDecorations,
    &EnclosureObjects, &EnclosureBuildings, &Landmarks};
// They walk, and stand nowhere.
inline constexpr ObjectKind Characters{"Npc", "Npcs", "Npcs", "npc_id"};

// Null for what the server does not know.
const JsonObject* FindPrototype(World& world, const ObjectKind& kind, int64_t id);
const JsonObject* FindPrototype(World& world, const ObjectKind& kind, std::string_view gameObjectType);
const JsonObject* FindAttachment(World& world, int64_t id);  // A path, or what extends an enclosure.
const JsonObject& PrototypeOf(World& world, const ObjectKind& kind, const JsonObject& record);
// An object as it begins: grown up, fed, watered and finished.
JsonObject NewRecord(World& world, const ObjectKind& kind, const JsonObject& prototype, Place place);

// As clients read it: moments become seconds from now.
JsonObject RecordAnswer(const World& world, const JsonObject& record);
constexpr const char* HouseOfTank = "enclosure_building_instance_id";
JsonList NewTanks(World& world, const JsonObject& house);  // As it begins: they are enclosures.
inline bool IsTank(const JsonObject& enclosure) { return Whole(enclosure, HouseOfTank) > 0; }

constexpr size_t ExtensionSize = 16;  // Cells that an extension adds to an enclosure.
// The cells of an enclosure as clients write and read them, counted from the enclosure's own.
std::string ShapeText(const Places& cells);
Places ReadShape(std::string_view text);  // Empty when it is broken.

constexpr int64_t NoPath = 7;  // The prototype of a cell without a path.

// The ground of a park: where something can be put. What stands inside of enclosures is left out.
class Ground {
public:
    Ground(World& world, const JsonObject& park, int64_t ignoredObject = 0);
    bool IsFree(const Places& places) const;
    void Take(const Places& places) { taken.insert(places.begin(), places.end()); }

private:
    static constexpr int Street = 96;  // Its first row.

    Place from, to;
    std::set<Place> taken;
};
Places Footprint(World& world, const ObjectKind& kind, const JsonObject& record);

}  // namespace DevServer
