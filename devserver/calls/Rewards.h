#pragma once

#include <string>

#include "devserver/Calls.h"

namespace DevServer {

// Gives the player what a text lists, "card:101:2;booster:3;money:500;premium:5", and answers it as clients read it:
// {"balance_gain": 500, "balance_premium_gain": 5, "rewards": […]}.
JsonObject GiveRewards(Request& request, const std::string& rewards);

}  // namespace DevServer
