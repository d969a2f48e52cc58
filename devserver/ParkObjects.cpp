/*
 * Builds, measures and translates the records of what stands in a park. A record names its
 * prototype by id: NewRecord makes one with the starting values of its kind, and PrototypeOf leads
 * back from it. Ground collects the taken cells when it is constructed, by way of Footprint, and
 * then tells whether others are free. Moments are stored as absolute seconds and become remaining
 * seconds in RecordAnswer. Parks are only read here; new records go back to the caller, who has to
 * put them in.
 */
#include "devserver/ParkObjects.h"

#include <algorithm>
#include <stdexcept>

#include "devserver/Catalogue.h"
#include "devserver/World.h"
#include "engine/data/Hash.h"

namespace DevServer {

namespace {

// The result points into the list itself, not at a copy. An entry without the key makes at()
// throw.
const JsonObject* FindIn(World& world, std::string_view list, std::string_view key, const Json& value) {
    for (const Json& prototype : Prototypes(world).at(list).as_array()) {
        if (prototype.at(key) == value) return &prototype.get_object();
    }
    return nullptr;
}

}  // namespace

// Goes column by column: i / height counts columns and i % height rows, so a rectangle of 2 by 3
// at 0,0 begins 0,0 0,1 0,2 1,0. Without width or height the loop does not run, and nothing is
// divided by zero.
Places Rectangle(int x, int y, int width, int height) {
    Places places;
    for (int i = 0; i < width * height; ++i) places.push_back({x + i / height, y + i % height});
    return places;
}

// --- Prototypes

const JsonObject* FindPrototype(World& world, const ObjectKind& kind, int64_t id) {
    return FindIn(world, kind.Prototypes, "id", id);
}
const JsonObject* FindPrototype(World& world, const ObjectKind& kind, std::string_view gameObjectType) {
    return FindIn(world, kind.Prototypes, "game_object_type", boost::json::string(gameObjectType));
}
const JsonObject* FindAttachment(World& world, int64_t id) { return FindIn(world, "attachments", "id", id); }

const JsonObject& PrototypeOf(World& world, const ObjectKind& kind, const JsonObject& record) {
    const JsonObject* prototype = FindPrototype(world, kind, Whole(record, kind.PrototypeId));
    if (!prototype) throw std::runtime_error("a park has an object that no prototype describes");
    return *prototype;
}

JsonObject NewRecord(World& world, const ObjectKind& kind, const JsonObject& prototype, Place place) {
    JsonObject record{{"id", world.NewId()},
                      {kind.PrototypeId, Whole(prototype, "id")},
                      {"cell_x", place.X},
                      {"cell_y", place.Y},
                      {"flipped", false}};
    // Kinds are told apart by address. That works because each is one inline constant for the
    // whole program; a copy of a kind would match none of these branches.
    if (&kind == &Animals) {
        for (const char* need : {"current_food", "current_care", "current_fun"}) record[need] = 100.0;
        // Only young animals have a parent_id. With a clock at 1000 and a grow_up_time of 600 this
        // is 1600, which RecordAnswer shows as 500 left at 1100.
        if (prototype.contains("parent_id")) record["adult_time"] = world.Now() + Whole(prototype, "grow_up_time");
    }
    if (&kind == &Enclosures) record["attachement_count"] = 0;
    if (&kind == &Buildings) record["money"] = record["fillage"] = 0.0;
    if (&kind == &Decorations || &kind == &EnclosureDecorations) record["current_water"] = 100.0;
    if (&kind == &EnclosureObjects) {
        record["charges"] = WholeConstant(world, "enclosure_object_misc_big_fodder");
    }
    if (&kind == &Landmarks) {
        record["reward_time"] = world.Now();
        record["charges_left"] = Member(prototype, "charges");
    }
    return record;
}

// Each matching enclosure prototype yields the full number of tanks: two prototypes and a "tanks"
// of 3 make six records. They stand on the cell of their house.
JsonList NewTanks(World& world, const JsonObject& house) {
    const JsonObject& prototype = PrototypeOf(world, EnclosureBuildings, house);
    const Place place{static_cast<int>(Whole(house, "cell_x")), static_cast<int>(Whole(house, "cell_y"))};
    JsonList tanks;
    for (const Json& each : Prototypes(world).at(Enclosures.Prototypes).as_array()) {
        if (each.at("enclosure_types") != prototype.at("enclosure_building_types")) continue;
        for (int64_t count = 0; count < Whole(prototype, "tanks"); ++count) {
            tanks.push_back(NewRecord(world, Enclosures, each.as_object(), place));
            // This member is what IsTank looks at, so the house must have its id before its tanks
            // are made.
            tanks.back().as_object()[HouseOfTank] = house.at("id");
            tanks.back().as_object()["flipped"] = house.at("flipped");
        }
    }
    return tanks;
}

JsonObject RecordAnswer(const World& world, const JsonObject& record) {
    static constexpr std::pair<std::string_view, std::string_view> Moments[] = {
        {"adult_time", "adult_date_delta"},
        {"completion_time", "completion_delta_time"},
        {"acceleration_time", "next_acc_delta_time"},
        {"reward_time", "reward_delta_time"},
        {"cooldown_expires", "cooldown_expires_delta"}};
    JsonObject answer = record;
    for (const auto& [moment, delta] : Moments) {
        // The value comes from the untouched record, since the answer has just lost it. A moment
        // that has passed gives a negative number.
        if (answer.erase(moment) > 0) answer[delta] = Whole(record, moment) - world.Now();
    }
    return answer;
}

// --- Shapes: the number of cells as 32 bits, then x and y as 16 bits each, little-endian, in Base64.

std::string ShapeText(const Places& cells) {
    std::string bytes;
    // The lowest byte goes first. Negative coordinates survive the cast, because their two lowest
    // bytes are kept: -2 becomes FE FF, which ReadShape takes as a signed 16-bit number again.
    const auto append = [&bytes](size_t number, int count) {
        for (int i = 0; i < count; ++i) bytes += static_cast<char>(number >> (8 * i));
    };
    append(cells.size(), 4);
    for (const Place& cell : cells) {
        append(static_cast<size_t>(cell.X), 2);
        append(static_cast<size_t>(cell.Y), 2);
    }
    return Engine::Base64(bytes);
}

Places ReadShape(std::string_view text) {
    const std::string bytes = Engine::FromBase64(text).value_or("");
    const auto number = [&bytes](size_t offset) {
        // Without the casts to unsigned bytes, a char from 0x80 up could be negative and would
        // spoil the other half of the number.
        return static_cast<int16_t>(static_cast<uint8_t>(bytes[offset]) | static_cast<uint8_t>(bytes[offset + 1]) << 8);
    };
    Places cells;
    for (size_t offset = 4; offset + 4 <= bytes.size(); offset += 4)
        cells.push_back({number(offset), number(offset + 2)});
    // The order matters: number(0) reads two bytes, and they exist for certain once a cell has
    // been read.
    const bool complete = bytes.size() % 4 == 0 && !cells.empty() && number(0) == static_cast<int16_t>(cells.size());
    return complete ? cells : Places();
}

// --- Ground

Places Footprint(World& world, const ObjectKind& kind, const JsonObject& record) {
    const int x = static_cast<int>(Whole(record, "cell_x"));
    const int y = static_cast<int>(Whole(record, "cell_y"));
    // Inside an enclosure the size does not count, only the cell.
    if (kind.InEnclosure) return {{x, y}};
    Places cells = ReadShape(Text(record, "game_object_data"));  // Mirrored already.
    if (cells.empty()) {
        const JsonObject& prototype = PrototypeOf(world, kind, record);
        int width = static_cast<int>(Whole(prototype, "width"));
        int height = static_cast<int>(Whole(prototype, "height"));
        // A flipped object of 2 by 3 at 10,20 covers x 10 to 12 and y 20 to 21. Tanks keep their
        // measures.
        if (Flag(record, "flipped") && !IsTank(record)) std::swap(width, height);
        // Begins at 0,0 like a stored shape, so that the shift below serves both.
        cells = Rectangle(0, 0, width, height);
    }
    for (Place& cell : cells) cell = {cell.X + x, cell.Y + y};
    return cells;
}

// The area includes its first cell and excludes the one at "to". An object that is being moved is
// passed as ignoredObject, or its old place would block the new one. An object of unknown
// prototype may end this with the exception of PrototypeOf.
Ground::Ground(World& world, const JsonObject& park, int64_t ignoredObject) {
    const JsonObject& area = park.at("park").as_object();
    from = {static_cast<int>(Whole(area, "cell_x")), static_cast<int>(Whole(area, "cell_y"))};
    to = {from.X + static_cast<int>(Whole(area, "cell_width")), from.Y + static_cast<int>(Whole(area, "cell_height"))};
    for (const auto& [x, column] : park.at("path").at("Park").as_object()) {
        // Paths have a coarser grid, two cells a step: the entry 3,4 takes x 6 to 7 and y 8 to 9.
        for (const auto& [y, entry] : column.as_object()) Take(Rectangle(2 * std::stoi(x), 2 * std::stoi(y), 2, 2));
    }
    for (const ObjectKind* kind : ObjectKinds) {
        if (kind->InEnclosure) continue;
        for (const Json& object : park.at(kind->Records).as_array()) {
            const JsonObject& record = object.as_object();
            // Tanks share the place of their house, whose own footprint counts for them.
            if (Whole(record, "id") != ignoredObject && !IsTank(record)) Take(Footprint(world, *kind, record));
        }
    }
}

// One cell outside or taken is enough to refuse. An empty list is free.
bool Ground::IsFree(const Places& places) const {
    return std::ranges::none_of(places, [&](const Place& place) {
        // The street limits parks that reach beyond it: with a "to" in row 100, rows 96 to 99 are
        // still refused.
        const bool inside =
            place.X >= from.X && place.X < to.X && place.Y >= from.Y && place.Y < std::min(to.Y, Street);
        return !inside || taken.contains(place);
    });
}

}  // namespace DevServer
