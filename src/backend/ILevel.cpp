/*
 * Reads the experience that an action brought out of the back end's JSON, where a bare 0 in its
 * place means none.
 */
#include "backend/ILevel.h"

namespace Verantis::Core {

namespace {

struct LevelXpInfo {
    int64_t XpNeeded = -1;
    void Fields(JsonFields& json) { json("xp_needed", XpNeeded); }
};

int64_t ReadThreshold(const Json& json) { return json.As<LevelXpInfo>().XpNeeded; }

}  // namespace

std::unique_ptr<ReceivedXp> ReceivedXp::Create(const Json& json) {
    if (json == Json(0)) return nullptr;
    auto xp = std::make_unique<ReceivedXp>();
    // Overwrites the default 0, a valid total, with the mark for "not told" before any field is
    // read.
    xp->CurrentLevelXp = xp->NextLevelXp = -1;
    return xp;
}

void ReceivedXp::Fields(JsonFields& json) {
    json("new_xp", Xp)("new_level", Level)("xp", OldXp)("level", OldLevel);
    json("current_level_xp", CurrentLevelXp, ReadThreshold)("next_level_xp", NextLevelXp, ReadThreshold);
    json("xp_granted", XpGranted)("level_up", LevelUp)("rewards", Rewards)("story_tasks", NewStoryTasks);
}

}  // namespace Verantis::Core
