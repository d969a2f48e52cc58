#pragma once

#include "backend/ILevel.h"
#include "progress/RewardRecords.h"
#include "ui/popups/BackendNotification.h"

namespace Verantis::Pavilo {

// What the popups about levels show. Each stands beside the name of its view.

class LevelUpNotification;
class LevelUpNotificationData : public BackendNotificationData {
public:
    LevelUpInfo LevelRewards;
    std::vector<int> EarlierIds;     // Notifications of the levels reached just before, which it tells of as well.
    std::vector<std::string> Tasks;  // By their titles, once it is shown.
    bool Shown = false;
};

// What the next level brings.
class LevelUpPreviewNotification;
class LevelUpPreviewNotificationData : public INotificationData {
public:
    GetLevelUnlockRewardsResponse PreviewRewards;
    ILevel LevelInfo;
};

}  // namespace Verantis::Pavilo
