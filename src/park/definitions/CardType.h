/*
 * Defines the kinds, rarities and categories of cards. Kinds and categories are single bits, so
 * that one number can hold several of them, while rarities are plain steps. Filters join kinds
 * with the | operator and test them with Overlaps.
 */
#pragma once

#include <cstdint>

#include "core/Namespace.h"
#include "engine/data/EnumNames.h"

namespace Verantis::Pavilo {

// What a card places or gives. Filters combine them.
enum class CardType : uint32_t {
    // No bit at all, so it overlaps with nothing, not even itself. It has no name in the table
    // below either.
    Unknown = 0,
    Animal = 1,
    Enclosure = 2,
    EnclosureObject = 4,
    EnclosureBuilding = 8,
    Building = 16,
    Decoration = 32,
    Employee = 64,
    Ground = 128,
    Money = 256,
    Fodder = 512,
    Baby = 1024,
    Part = 2048,
    Guild = 4096,
    Bulldozer = 8192,
    Terrain = 16384,
    Npc = 32768,
    EnclosureAttachment = 65536,
    Landmark = 131072,
    EnclosureDecoration = 262144,
    Feature = 524288,
};
// The names match the values by position: a new kind needs a free bit above and the same place in
// both lists.
inline const EnumTable& EnumTableOf(CardType) {
    using enum CardType;
    static const EnumTable table(
        "animal, enclosure, enclosure_object, enclosure_building, building, decoration, employee, ground, money, "
        "fodder, baby, part, guild, bulldozer, terrain, npc, enclosure_attachment, landmark, enclosure_decoration, "
        "feature",
        {Animal,
         Enclosure,
         EnclosureObject,
         EnclosureBuilding,
         Building,
         Decoration,
         Employee,
         Ground,
         Money,
         Fodder,
         Baby,
         Part,
         Guild,
         Bulldozer,
         Terrain,
         Npc,
         EnclosureAttachment,
         Landmark,
         EnclosureDecoration,
         Feature});
    return table;
}
constexpr CardType operator|(CardType one, CardType other) {
    return static_cast<CardType>(static_cast<uint32_t>(one) | static_cast<uint32_t>(other));
}
// One common bit is enough: Animal | Baby is 1025 and overlaps with Baby, 1024, but not with
// Enclosure, 2.
constexpr bool Overlaps(CardType one, CardType other) {
    return (static_cast<uint32_t>(one) & static_cast<uint32_t>(other)) != 0;
}

// Not bits: Rare, 3, would be Common and Uncommon joined, so these must not be combined.
enum class CardRarity { Common = 1, Uncommon = 2, Rare = 3, Unique = 4, Wonder = 5 };
ENUM_NAMES(CardRarity, Common, Uncommon, Rare, Unique, Wonder)

// The categories of a card, as bits. Animals, enclosures and what belongs to them:
namespace AnimalsEnclosuresCategory {
enum : int {
    Grass = 1,
    Forrest = 2,
    Savanna = 4,
    Jungle = 8,
    Rocks = 16,
    Ice = 32,
    Water = 64,
    Terrarium = 128,
    Aquarium = 256,
    Aviary = 512,
};
}
namespace DecorationsCategory {
enum : int { Bushes = 1, Flowers = 2, Boundaries = 4, Trees = 8, Special = 16, Temporary = 32 };
}
// Of buildings.
namespace FacilitiesCategory {
enum : int { Shop = 1, Buildings = 2, Misc = 4, Paths = 8 };
}

}  // namespace Verantis::Pavilo
