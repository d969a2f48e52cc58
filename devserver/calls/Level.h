#pragma once

#include "devserver/Calls.h"

namespace DevServer {

// At which a level begins. From the tenth on parks are large and bring more of it each day, as fast as there is money
// for what the next level sells.
constexpr int64_t ExperienceOf(int64_t level) {
    const int64_t late = level > 9 ? level - 9 : 0;
    return 50 * level * (level - 1) + 800 * late * (late + 1);
}
int64_t LevelAt(int64_t experience);
int64_t Level(Request& request);

// What an action earned, as clients read it ("granted_xp"). A new level brings coins and tells the player so.
JsonObject GrantExperience(Request& request, int64_t amount);

}  // namespace DevServer
