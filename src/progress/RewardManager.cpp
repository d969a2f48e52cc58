/*
 * Applies rewards to what the client knows and tells what levels bring. Rewards come in by bus
 * message or by direct call, and all pass through GrantRewards, which hands each to Grant and then
 * refreshes the balance once. What the next level unlocks is fetched on request, kept in
 * unlockRewards and published, with a popup if one is awaited. Level-up notifications take a third
 * path through OnLevelUp, which only shows rewards and grants none.
 */
#include "progress/RewardManager.h"

#include "backend/Balance.h"
#include "backend/UserMessages.h"
#include "backend/UserService.h"
#include "cards/CardMessages.h"
#include "cards/ICardManager.h"
#include "cards/boosters/IBoosterManager.h"
#include "core/ILocalization.h"
#include "core/Logger.h"
#include "core/ServiceLocator.h"
#include "core/ServiceManager.h"
#include "engine/base/Log.h"
#include "park/model/ExecutionBatchManager.h"
#include "park/model/ParkMessages.h"
#include "progress/LevelUpNotifications.h"
#include "progress/RewardMessages.h"
#include "services/IMobileAppTrackingManager.h"
#include "ui/popups/BannerNotification.h"
#include "ui/popups/PopupManager.h"
#include "ui/popups/StandardPopup.h"
#include "ui/windows/Navigate.h"

namespace Verantis::Pavilo {

static const Offer<IRewardManager, RewardManager> offerRewardManager;
static const OfferAlias<ILevelUpPreview, IRewardManager> offerPreview;

RewardManager::RewardManager(IMessageBus* bus, UserService* users, ICardManager* cards, IUserLevelProvider* levels,
                             IBalanceProvider* balances, IBackendNotificationManager* notifications)
    : Listener(bus), users(users), cards(cards), levels(levels), balances(balances) {
    notifications->AddNotificationHandler(NotificationType::LevelUp, this, &RewardManager::OnLevelUp);
    // The rewards of a new level are granted from this message. OnLevelUp reads a notification of
    // its own for the popup and must not grant them again.
    Listen<LevelUp>([this](const LevelUp& message) {
        GrantRewards(ReadRewards(message.Rewards));
        if (!message.Rewards) this->bus->Publish(UserCardsUpdateRequired(this));  // Nobody knows what it brought.
    });
    Listen<AllCardsReceivedMessage>([this] { unlockRewards.reset(); });  // It names cards of the catalogue before.
    Listen<RewardsReceivedMessage>([this](const RewardsReceivedMessage& message) { GrantRewards(message.Rewards); });
}

// --- Granting

void RewardManager::GrantRewards(const std::vector<VOReward>& rewards) {
    for (const VOReward& reward : rewards) Grant(reward);
    // This runs for an empty list, too: GrantRewardsFromJson counts on it when an answer brought a
    // money gain but no card or booster.
    balances->RefreshBalance();
}

// Money and experience come with the balance and the level.
void RewardManager::Grant(const VOReward& reward) {
    // Asked before the switch because a reward of another type, such as RandomCard, may carry a
    // whole card, and then IsCard() holds as well.
    if (reward.IsCard()) {
        const CardPointer card = reward.FindCard();
        if (!card) return Logger::Log("[Rewards]There is no card " + std::to_string(reward.Value), LogLevel::Warning);
        Logger::Log("[User]Grant Card Reward: " + std::to_string(card->Id));
        return cards->AddCard(*card, reward.Amount);
    }
    switch (reward.Type) {
        case RewardType::Booster:
            // Neither Value nor Amount is used here: the manager is called for its count, and the
            // step is left out when there is no such service.
            if (const Service<IBoosterManager> boosters; boosters) boosters->GetBoosterCount();
            return;
        case RewardType::StoredMoney:
            return bus->Publish(ParkMoneyAddedMessage(this, reward.Value));
        case RewardType::UserTask:
            if (reward.UserTask) bus->Publish(UserTaskGeneratedMessage(this, reward.UserTask));
            return;
        default:
            return;
    }
}

void RewardManager::GrantRewardsFromJson(const Json& block) {
    std::vector<VOReward> rewards = ReadRewards(block["rewards"]);
    // Only cards and boosters are kept. With a card, a money reward and a balance_gain of 5, the
    // card is granted and the money shows through the refreshed balance.
    std::erase_if(rewards, [](const VOReward& reward) {
        return reward.Type != RewardType::Card && reward.Type != RewardType::Booster;
    });
    const bool money = block["balance_gain"].Whole() != 0 || block["balance_premium_gain"].Whole() != 0;
    // An answer with neither a gain nor a rewards entry asks for no balance.
    if (money || block["rewards"]) GrantRewards(rewards);
}

// --- Levels

// Each level is asked for once.
void RewardManager::GetLevelUnlockRewards() {
    // The stored answer holds while its OldLevel is the player's level: fetched at level 7, it
    // serves every call until level 8, and then the service is asked anew.
    if (unlockRewards && unlockRewards->OldLevel == levels->Level().Level) return Publish();
    const auto receive = [this](const Json& answer) {
        // Stored first, since Publish reads unlockRewards.
        unlockRewards = answer.As<GetLevelUnlockRewardsResponse>();
        Publish();
    };
    users->getLevelUnlockRewards.Call(this, receive, [this](const WebError& error) {
        if (preview.Arrives()) bus->Publish(ShowFailure(this, error));
    });
}

void RewardManager::ShowLevelUpPreview() {
    // This has to come before the request: with a stored answer, GetLevelUnlockRewards publishes
    // within the same call, and Publish asks preview at once whether a popup is awaited.
    preview.Await();
    GetLevelUnlockRewards();
}

void RewardManager::Publish() {
    // unlockRewards must hold a value here. Both callers see to that, one by testing it and the
    // other by filling it.
    bus->Publish(LevelUnlockRewardsChanged(this, *unlockRewards));
    if (preview.Arrives()) ShowPreview();
}

void RewardManager::ShowPreview() {
    auto data = std::make_shared<LevelUpPreviewNotificationData>();
    data->Title = Loca::Get("level_up_preview_headline");
    data->PreviewRewards = *unlockRewards;
    data->LevelInfo = Service<ExecutionBatchManager>()->ShownLevel();
    bus->Publish(Popup<LevelUpPreviewNotification>(this, data, {{TextButton("close_button")}}));
}

NotificationConfig RewardManager::OnLevelUp(const VOBackendNotification& notification) {
    const Json& news = notification.Params;
    // The level may lie under "result" or directly in the parameters.
    const auto level = (news["result"] ? news["result"] : news).As<LevelUpInfo>();
    Service<IMobileAppTrackingManager>()->TrackEvent(IMobileAppTrackingManager::Events::LevelUp,
                                                     {.NewLevel = level.NewLevel});
    // While the last popup's data is alive and not yet shown, a further level is merged into it.
    // The empty configuration returned then stands for no popup of its own, and EarlierIds keeps
    // the id of the merged notification. The tracking event above is sent for each level all the
    // same.
    if (const auto last = lastLevelUp.lock(); last && !last->Shown) {
        last->EarlierIds.push_back(notification.Id);
        last->LevelRewards += level;
        return {};
    }
    auto data = std::make_shared<LevelUpNotificationData>();
    lastLevelUp = data;
    data->LevelRewards = level;
    data->Priority = PopupPriority::PriorityLevelup;
    data->IsPraise = true;
    data->ShowInForeignPark = true;  // Help brings experience, too.
    data->ShowFireworks = true;
    data->Id = notification.Id;
    PraiseInPassing(level.NewLevel);
    return {TypeId::Of<LevelUpNotification>(), {{TextButton("alert_button_ok")}}, data};
}

// The popup waits until the player has put down what they hold.
void RewardManager::PraiseInPassing(int newLevel) {
    constexpr double TimeForPopup = 1;
    ShowPopupMessage banner = PraiseBanner(this, {.Title = Loca::Get("timeline_level", {{"level", newLevel}}),
                                                  .Content = Loca::Get("level_up_in_passing"),
                                                  .Icon = "icon_star",
                                                  .IsOver = [] { return !PopupManager::Instance()->HandsAreFull(); }});
    banner.SetDelay(TimeForPopup);
    bus->Publish(banner);
}

}  // namespace Verantis::Pavilo
