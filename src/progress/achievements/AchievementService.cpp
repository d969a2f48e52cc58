#include "progress/achievements/AchievementService.h"

#include "core/ServiceManager.h"

namespace Verantis::Pavilo {

static const Offer<AchievementService> offer;

AchievementService::AchievementService(IRemoteServices* remoting) : BaseService(remoting, "Achievements") {
    OnlyLogFailuresOf(getGooglePlayAchievements, evaluateUserAchievement);  // The manager asks again.
}
AchievementService::~AchievementService() = default;

}  // namespace Verantis::Pavilo
