#pragma once

#include "devserver/Calls.h"

namespace DevServer {

int64_t Level(Request& request);

// What an action earned, as clients read it ("granted_xp"). A new level brings coins and tells the player so.
JsonObject GrantExperience(Request& request, int64_t amount);

}  // namespace DevServer
