/*
 * Gives each kind of card a bit of its own, so that a combination such as 1 + 1024 = 1025 still
 * tells its kinds apart; a new kind needs an unused power of two.
 */
#pragma once

#include <cstdint>

namespace Verantis::Pavilo {

// What a card places or gives. Filters combine them.
enum class CardType : uint32_t {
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

}  // namespace Verantis::Pavilo
