#pragma once

#include <algorithm>
#include <array>
#include <map>
#include <stdexcept>
#include <string>
#include <string_view>

#include "devserver/ParkObjects.h"
#include "devserver/World.h"

namespace DevServer {

struct Area {
    int X, Y, Width, Height;
};
constexpr Area UsualArea{50, 50, 50, 50};
constexpr Area LargestArea{-70, -70, 290, 170};
constexpr int Gate = 37;  // The column of the path through the entrance, in path coordinates.
constexpr int GateEnd = 47;
constexpr int LastRow = 92;  // Of cells: there the entrance and its wall begin.

// Whether two animals that are so many cells wide would cover each other: the screen shows cells as diamonds.
inline bool Cover(Place one, Place other, int width) {
    const int across = one.X - other.X - (one.Y - other.Y);
    const int down = one.X - other.X + (one.Y - other.Y);
    return std::abs(across) < width && std::abs(down) < width + 2;
}

// Puts objects into a park, one by one, and knows which cells they take.
class Gardener {
public:
    Gardener(World& world, const Area& area, int expansions)
        : world(world), park(EmptyPark(area, expansions, world.Now())), ground(world, park) {}

    void Path(int x, int y, int64_t prototype) {
        JsonObject& paths = Object(Object(park, "path"), "Park");
        Object(Object(paths, std::to_string(x)), std::to_string(y))["prototype_id"] = prototype;
        ground.Take(Rectangle(2 * x, 2 * y, 2, 2));
    }

    bool IsFree(const Places& places) const { return ground.IsFree(places); }

    // Both give the number of the object, or 0 when something is in its way. A vivarium house brings its tanks along.
    int64_t Put(std::string_view type, int x, int y, bool flipped = false) {
        const ObjectKind& kind = KindOf(type);
        JsonObject record = Record(kind, type, {x, y});
        record["flipped"] = flipped;
        const int64_t id = Add(kind, record);
        if (id != 0 && &kind == &EnclosureBuildings) {
            for (Json& tank : NewTanks(world, record)) List(park, Enclosures.Records).push_back(std::move(tank));
        }
        return id;
    }
    // Along the edges of a square, which leaves room for a sight: the first type in the corners, the second beside
    // them.
    void PutFlowerBed(Place first, int size, const std::array<std::string_view, 3>& types) {
        for (const Place& cell : Rectangle(0, 0, size, size)) {
            const int fromCorner = std::min(cell.X, size - 1 - cell.X) + std::min(cell.Y, size - 1 - cell.Y);
            const bool isEdge = cell.X % (size - 1) == 0 || cell.Y % (size - 1) == 0;
            if (isEdge) Put(types[static_cast<size_t>(std::min(fromCorner, 2))], first.X + cell.X, first.Y + cell.Y);
        }
    }
    int64_t Enclose(std::string_view type, const Places& places) {
        JsonObject record = Record(Enclosures, type, places.front());
        Places shape;
        for (const Place& place : places) shape.push_back({place.X - places.front().X, place.Y - places.front().Y});
        record["game_object_data"] = ShapeText(shape);
        record["attachement_count"] = places.size() / ExtensionSize - 1;
        return Add(Enclosures, record);
    }

    void PutInside(int64_t enclosure, std::string_view type, Place place) {
        const bool isAnimal = FindPrototype(world, Animals, type) != nullptr;
        const ObjectKind& kind = isAnimal ? Animals : EnclosureDecorations;
        JsonObject record = Record(kind, isAnimal ? std::string(type) : std::string(type) + "_inside", place);
        record["enclosure_instance_id"] = enclosure;
        if (&kind == &Animals) {
            const int number = ++born[std::string(type)];
            record["gender"] = number % 2 == 0 ? "male" : "female";
            record["flipped"] = number % 4 < 2;  // A herd looks about.
        }
        List(park, kind.Records).push_back(record);
    }

    // All in one tank: types of animals and of objects. Males live in odd columns, females in even ones.
    void FillTank(const JsonObject& tank, const JsonList& types) {
        const Place place{static_cast<int>(Whole(tank, "cell_x")), static_cast<int>(Whole(tank, "cell_y"))};
        for (const Json& each : types) {
            const std::string_view type = each.as_string();
            const bool isAnimal = FindPrototype(world, Animals, type) != nullptr;
            const ObjectKind& kind = isAnimal ? Animals : EnclosureObjects;
            JsonObject record = Record(kind, type, {place.X + (isAnimal ? ++born[std::string(type)] % 2 : 0), place.Y});
            record["enclosure_instance_id"] = tank.at("id");
            if (isAnimal) record["gender"] = Whole(record, "cell_x") % 2 == 0 ? "female" : "male";
            List(park, kind.Records).push_back(record);
        }
    }
    JsonList& Records(const ObjectKind& kind) { return List(park, kind.Records); }

    size_t Count() const {
        size_t count = 0;
        for (const ObjectKind* kind : ObjectKinds) count += park.at(kind->Records).as_array().size();
        return count;
    }
    JsonObject Finish() { return std::move(park); }

private:
    static JsonObject EmptyPark(const Area& area, int expansions, int64_t now) {
        JsonObject park{{"park", JsonObject{{"name", "My Zoo"},
                                            {"cell_x", area.X},
                                            {"cell_y", area.Y},
                                            {"cell_width", area.Width},
                                            {"cell_height", area.Height},
                                            {"money", 0},
                                            {"expansions", expansions},
                                            {"waste", 0}}},
                        {"path", JsonObject{{"Park", JsonObject()}}},
                        {"simulated_at", now}};
        for (const ObjectKind* kind : ObjectKinds) List(park, kind->Records);
        List(park, Characters.Records);
        return park;
    }

    JsonObject Record(const ObjectKind& kind, std::string_view type, Place place) {
        const JsonObject* prototype = FindPrototype(world, kind, type);
        if (!prototype) throw std::runtime_error("no prototype describes a " + std::string(type));
        return NewRecord(world, kind, *prototype, place);
    }
    const ObjectKind& KindOf(std::string_view type) const {
        for (const ObjectKind* kind : {&Buildings, &Landmarks, &EnclosureBuildings}) {
            if (FindPrototype(world, *kind, type)) return *kind;
        }
        return Decorations;
    }
    int64_t Add(const ObjectKind& kind, const JsonObject& record) {
        const Places places = Footprint(world, kind, record);
        if (!ground.IsFree(places)) return 0;
        ground.Take(places);
        List(park, kind.Records).push_back(record);
        return Whole(record, "id");
    }

    World& world;
    JsonObject park;
    Ground ground;
    std::map<std::string, int> born;  // Of each kind: they come in pairs.
};

}  // namespace DevServer
