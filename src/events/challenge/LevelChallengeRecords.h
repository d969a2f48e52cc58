#pragma once

#include "core/DeltaTime.h"
#include "engine/data/JsonRecord.h"

namespace Verantis::Pavilo {

// Reach a level before the time is over.
struct VOLevelChallenge {
    int Id = 0;  // Names the picture of the reward.
    int StartLevel = 0;
    int TargetLevel = 0;
    int64_t RemainingXp = 0;  // As the back end counted it.
    int64_t TargetXp = 0;
    DeltaTime Deadline;

    int RemainingTime() const { return Deadline.GetRemainingSeconds(); }
    bool IsOpen() const { return RemainingTime() > 0 && RemainingXp > 0; }
    void Fields(JsonFields& json) {
        json("challengeId", Id)("levelStart", StartLevel)("levelTarget", TargetLevel);
        json("xpRemain", RemainingXp)("xpTarget", TargetXp)("timeRemain", Deadline, DeltaTime::FromNow);
    }
};

}  // namespace Verantis::Pavilo
