#pragma once

#include <string_view>

#include "devserver/Calls.h"

namespace DevServer {

// Adds to a number that the server keeps about a player: "animals_fed", "trades", …
void Count(Request& request, std::string_view statistic, double amount = 1);

}  // namespace DevServer
