#pragma once

#include "devserver/Calls.h"

namespace DevServer {

constexpr int64_t ExperienceOf(int64_t level) { return 50 * level * (level - 1); }  // At which a level begins.
int64_t LevelAt(int64_t experience);
int64_t Level(Request& request);

// What an action earned, as clients read it ("granted_xp"). A new level brings coins and tells the player so.
JsonObject GrantExperience(Request& request, int64_t amount);

}  // namespace DevServer
