#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "devserver/Json.h"

// All that players can own, from data/catalogue.json: a table for each kind, whose first row names its columns, and a
// row for each thing. What follows from a row isn't written down: its card and its prototype; the baby of an animal;
// the piece that extends an enclosure, and the feeding places, toys and shelters that fit into it; the plant that also
// grows inside of enclosures; the parts that make up a rare thing.
//
// Prices follow one plan. A common animal has the usual price of its level, which its player earns in a few minutes; an
// uncommon one costs half as much again, a rare one three times as much, houses and landmarks more. Diamonds count as
// the coins that the bank gives for them. What has level 0 isn't sold: its coins are what it is worth.
namespace DevServer {

class World;

// Of a common animal; other prices and rewards are measured by it. From level 15 on it keeps up with large parks.
constexpr int64_t UsualPrice(int64_t level) {
    const int64_t price = 200 + 100 * level + 3 * level * level / 2;
    return level > 15 ? price * (level - 5) / 10 : price;
}

// What the cards of guilds bring places for, as their category says.
enum GuildCardGroup : int64_t { GroupOfMembers = 1, GroupOfAnimals = 2 };

int64_t CoinsPerDiamond(World& world);  // At the bank.

// One of data/constants.json.
float Constant(World& world, const std::string& name);  // As exactly as clients know it.
int64_t WholeConstant(World& world, const std::string& name);

// The rows of a table as objects: those of "landmarks" tell what each gives, and how often.
const JsonList& Table(World& world, std::string_view name);

// The same for a file of the data folder that is a table of its own.
JsonList ReadTable(World& world, const std::string& file);

const JsonObject& Prototypes(World& world);  // Lists by kind, as clients read them.
const JsonList& Cards(World& world);         // Likewise.
const JsonObject* FindCard(World& world, int64_t id);
const JsonObject* FindCard(World& world, int64_t id, std::string_view type);  // Null, too, for one of another type.

}  // namespace DevServer
