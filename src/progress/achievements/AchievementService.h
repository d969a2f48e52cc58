/*
 * Declares the remote calls about achievements as members that are called like functions. Each is
 * given the service itself and the name of the remote method. Whoever needs the answer listens to
 * OnComplete, as AchievementWindow does to redraw itself.
 */
#pragma once

#include <vector>

#include "backend/JsonCall.h"
#include "progress/achievements/AchievementRecords.h"

namespace Verantis::Pavilo {

class AchievementService : public BaseService {
public:
    explicit AchievementService(IRemoteServices* remoting);
    ~AchievementService() override;
    TsJsonCall<std::vector<AchievementPointer>()> getAchievements{*this, "getAchievements"};
    TsJsonCall<std::vector<UserAchievementData>()> getUserAchievementsAndProgress{*this,
                                                                                  "getUserAchievementsAndProgress"};
    TsJsonCall<EvaluateUserAchievementResponse(int id)> evaluateUserAchievement{*this, "evaluateUserAchievement"};
    TsJsonCall<std::vector<VOGooglePlayAchievement>()> getGooglePlayAchievements{*this, "getGooglePlayAchievements"};
};

}  // namespace Verantis::Pavilo
