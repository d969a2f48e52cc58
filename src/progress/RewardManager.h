/*
 * Puts the granting of rewards, the preview of the next level and the level-up popup behind one
 * object that serves two interfaces. Calls and bus messages meet in the private methods, and the
 * answer about the next level is shared between them through unlockRewards.
 */
#pragma once

#include <optional>

#include "core/Listener.h"
#include "progress/IRewardManager.h"
#include "progress/RewardRecords.h"
#include "ui/hud/MenuServices.h"
#include "ui/popups/IBackendNotificationManager.h"
#include "ui/windows/AwaitedView.h"

namespace Verantis::Core {
class IUserLevelProvider;
class UserService;
}  // namespace Verantis::Core

namespace Verantis::Pavilo {

class IBalanceProvider;
class ICardManager;
class LevelUpNotificationData;

// Lets the client follow what the back end has given, and tells what levels bring.
class RewardManager : public Object, public IRewardManager, public ILevelUpPreview, public Listener {
public:
    RewardManager(IMessageBus* bus, UserService* users, ICardManager* cards, IUserLevelProvider* levels,
                  IBalanceProvider* balances, IBackendNotificationManager* notifications);

    void GetLevelUnlockRewards() override;
    void ShowLevelUpPreview() override;
    void GrantRewards(const std::vector<VOReward>& rewards) override;
    void GrantRewardsFromJson(const Json& block) override;

private:
    void Grant(const VOReward& reward);
    // Needs unlockRewards to be filled.
    void Publish();
    void ShowPreview();
    NotificationConfig OnLevelUp(const VOBackendNotification& notification);
    void PraiseInPassing(int newLevel);

    // These services are plain pointers and aren't owned.
    UserService* users;
    ICardManager* cards;
    IUserLevelProvider* levels;
    IBalanceProvider* balances;
    std::optional<GetLevelUnlockRewardsResponse> unlockRewards;  // Of the next level, as far as is known.
    AwaitedView preview{bus};
    // Weak, so that it doesn't keep the data of a closed popup alive; once it has expired, the
    // next level gets a new popup.
    std::weak_ptr<LevelUpNotificationData> lastLevelUp;
};

}  // namespace Verantis::Pavilo
