#include "progress/achievements/AchievementService.h"

#include "core/ServiceManager.h"

namespace Verantis::Pavilo {

static const Offer<AchievementService> offer;

AchievementService::AchievementService(IRemoteServices* remoting) : BaseService(remoting, "Achievements") {
    OnlyLogFailuresOf(getGooglePlayAchievements);
}
AchievementService::~AchievementService() = default;

}  // namespace Verantis::Pavilo
