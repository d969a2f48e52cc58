/*
 * Sorts the achievement calls by how a failure is handled: the two that load the lists are
 * repeated until answered, the other two only logged.
 */
#include "progress/achievements/AchievementService.h"

#include "core/ServiceManager.h"

namespace Verantis::Pavilo {

static const Offer<AchievementService> offerAchievementService;

AchievementService::AchievementService(IRemoteServices* remoting) : BaseService(remoting, "Achievements") {
    AskUntilAnswered(getAchievements, getUserAchievementsAndProgress);
    OnlyLogFailuresOf(getGooglePlayAchievements, evaluateUserAchievement);
}
AchievementService::~AchievementService() = default;

}  // namespace Verantis::Pavilo
