#pragma once

#include "devserver/Calls.h"

namespace DevServer {

// At which a level begins. From the tenth on parks are large and bring more of it each day, as fast as there is money
// for what the next level sells.
constexpr int64_t LateGrowth = 6;
constexpr int64_t ExperienceOf(int64_t level, int64_t lateGrowth = LateGrowth) {
    const int64_t late = level > 9 ? level - 9 : 0;
    const int64_t steps = late * (late + 1) / 2;
    return 50 * level * (level - 1) + 400 * steps + lateGrowth * steps * steps;
}
int64_t LevelAt(int64_t experience, int64_t lateGrowth = LateGrowth);
// Nobody loses a level because the next ones have moved apart. Each login calls it.
void KeepLevel(JsonObject& player);
int64_t Experience(Request& request);
int64_t Level(Request& request);

// What an action earned, as clients read it ("granted_xp"). A new level brings coins and tells the player so.
JsonObject GrantExperience(Request& request, int64_t amount);

}  // namespace DevServer
