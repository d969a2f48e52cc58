#pragma once

#include <vector>

#include "engine/data/Json.h"
#include "progress/RewardRecords.h"

namespace Verantis::Pavilo {

class IRewardManager {
public:
    virtual ~IRewardManager() = default;
    virtual void GetLevelUnlockRewards() = 0;  // LevelUnlockRewardsChanged follows.
    virtual void GrantRewards(const std::vector<VOReward>& rewards) = 0;
    // The same with the money that came along: {"balance_gain": 5, "balance_premium_gain": 0, "rewards": […]}.
    virtual void GrantRewardsFromJson(const Json& block) = 0;
};

}  // namespace Verantis::Pavilo
