/*
 * Carries news of rewards over the message bus, with the records inside the messages, so that
 * listeners needn't ask for them again.
 */
#pragma once

#include <vector>

#include "core/MessageBus.h"
#include "progress/RewardRecords.h"
#include "tasks/mini/MiniTaskRecords.h"

namespace Verantis::Pavilo {

// The player has got these.
struct RewardsReceivedMessage : MessageBase {
    std::vector<VOReward> Rewards;
};

struct UserTaskGeneratedMessage : MessageBase {
    UserMiniTaskPointer Task;
};

struct LevelUnlockRewardsChanged : MessageBase {
    GetLevelUnlockRewardsResponse Rewards;
};

}  // namespace Verantis::Pavilo
