#pragma once

#include <string>
#include <string_view>

#include "devserver/Calls.h"

namespace DevServer {

// Adds to a number that the server keeps about a player: "animals_fed", "trades", …
void Count(Request& request, std::string_view statistic, double amount = 1);
void Count(World& world, int64_t player, std::string_view statistic, double amount = 1);

// What was done with each species: "breed", "released". The card is that of the animal.
void CountForSpecies(Request& request, std::string_view action, int64_t card, int64_t amount = 1);
int64_t CountOfSpecies(Request& request, std::string_view action, std::string_view species);

}  // namespace DevServer
