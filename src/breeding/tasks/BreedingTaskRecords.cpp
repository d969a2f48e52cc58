/*
 * Ties the fields of a breeding task to their JSON keys, and writes a species' progress as text.
 */
#include "breeding/tasks/BreedingTaskRecords.h"

#include "core/StringUtils.h"

namespace Verantis::Pavilo {

std::string VOBreedingSubTask::ProgressText() const {
    return StringUtils::FormatNumber(Progress) + "/" + StringUtils::FormatNumber(Amount);
}

void VOBreedingTask::Fields(JsonFields& json) {
    // The keys mix two styles of writing, and have to stay exactly as the back end spells them.
    json("id", Id)("difficulty", Difficulty);
    json("expire_delta_time", Expiry, DeltaTime::Read);
    json("subTasks", SubTasks)("reward_xp", RewardXp)("rewardCards", Rewards);
    json("success_card_id", SuccessCardId)("receivedRewardCardId", ReceivedRewardCardId);
    json("counter", RestartCounter)("success", Success);
}

}  // namespace Verantis::Pavilo
