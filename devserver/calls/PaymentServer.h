#pragma once

#include "devserver/Calls.h"

namespace DevServer {

// For requests that come without a session and name the player; null for somebody unknown.
JsonObject* FindPlayer(World& world, int64_t id);
void AddDiamonds(JsonObject& player, int64_t amount);

// Who has bought diamonds for every day gets those of the days that have passed.
void PayDailyDiamonds(Request& request, int64_t days);

}  // namespace DevServer
