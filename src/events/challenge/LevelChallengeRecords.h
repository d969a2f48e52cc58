#pragma once

#include <cmath>

#include "core/MathUtil.h"
#include "core/Namespace.h"
#include "engine/app/Application.h"
#include "engine/data/JsonRecord.h"

namespace Verantis::Pavilo {

// Reach a level before the time is over.
struct VOLevelChallenge {
    int Id = 0;  // Names the picture of the reward.
    int StartLevel = 0;
    int TargetLevel = 0;
    int64_t RemainingXp = 0;  // As the back end counted it.
    int64_t TargetXp = 0;
    double Deadline = 0;  // On the real-time clock.

    int RemainingTime() const { return MathUtil::Round(Deadline - RealTime()); }
    bool IsOpen() const { return RemainingTime() > 0 && RemainingXp > 0; }
    void Fields(JsonFields& json) {
        json("challengeId", Id)("levelStart", StartLevel)("levelTarget", TargetLevel);
        json("xpRemain", RemainingXp)("xpTarget", TargetXp)("timeRemain", Deadline, FromNow);
    }

private:
    static double FromNow(const Json& seconds) { return std::nearbyint(RealTime() + seconds.Number()); }
};

}  // namespace Verantis::Pavilo
