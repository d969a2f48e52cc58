#pragma once

#include <string_view>

#include "devserver/Calls.h"

namespace DevServer {

// For an hour, every few hours, the zoo follows another rule for everybody. data/mini-events.json lists them in their
// order. Clients know of them before, and reckon likewise.
//
//     const double boosters = MiniEventValue(world, "booster_multiply_amount", 1);
double MiniEventValue(World& world, std::string_view rule, double usual);
// Of what has happened by itself since then, while the player may have been away: the better rule of both moments.
double BestMiniEventValue(World& world, int64_t since, std::string_view rule, double usual);
int64_t RefillCharges(World& world, int64_t usual);
double EnclosureXpFactor(World& world, const Json& enclosureTypes);

// Out of its turn, in so many seconds. Clients hear of it when they ask for the events again. Throws
// std::invalid_argument for one that nobody knows.
void StartMiniEvent(World& world, std::string_view rule, int64_t beginsIn = 0, int64_t length = 3600);

}  // namespace DevServer
