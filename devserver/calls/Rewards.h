#pragma once

#include <string>

#include "devserver/Calls.h"

namespace DevServer {

// What a text lists, "card:101:2;booster:3;money:500;premium:5", as clients read it:
// {"balance_gain": 500, "balance_premium_gain": 5, "rewards": [{"type": "card", "value": 101, "amount": 2}, …]}.
// "storedmoney:300" waits in the till at the entrance, and "usertask:58" is a small task.
JsonObject ReadRewards(const std::string& text);

void Give(Request& request, JsonObject& rewards);                   // A small task gets its number by that.
JsonObject GiveRewards(Request& request, const std::string& text);  // Both at once.

}  // namespace DevServer
