#include "events/chest/CoinChestNotification.h"

#include <cmath>

#include "core/StringUtils.h"
#include "engine/scene/Tween.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/PlayAnimation.h"
#include "events/chest/CoinChestManager.h"
#include "events/chest/CoinChestMessages.h"
#include "store/IPremiumStore.h"
#include "ui/parts/CurrencyLabel.h"

namespace Verantis::Pavilo {

static const Views<CoinChestAnimation, CoinChestNotification, CoinChestRewardNotification, CoinChestButton> known;

// --- The chest

namespace {

constexpr float ShakeSeconds = 0.7F;
constexpr float FlightSeconds = 0.9F;

// In a bow to its side: there are as many to the left as to the right.
void Throw(SceneObject& coin, size_t index, size_t count) {
    const float side = 2 * static_cast<float>(index) / static_cast<float>(count - 1) - 1;
    const auto fly = [&coin, side](float share) {
        constexpr float Width = 120;
        constexpr float Height = 130;
        const float rise = 4 * share * (1 - share) * (1 - 0.3F * std::abs(side));
        coin.SetLocalPosition({side * Width * share, Height * rise - 60 * share, 0});
        WidgetAlpha.Write(coin, {std::min(1.0F, 4 * (1 - share))});
    };
    coin.SetActive(true);
    fly(0);
    TweenNumber(coin, 0, 1, fly, {.Duration = FlightSeconds, .Delay = 0.05F * static_cast<float>(index)});
}

}  // namespace

void CoinChestAnimation::Bind(Bindings& bind) { bind("Closed", closed)("Open", open)("Shine", shine)("Coin", coins); }

void CoinChestAnimation::Play() {
    closed->SetActive(true);
    open->SetActive(false);
    shine->SetActive(false);
    for (const auto& coin : coins) coin->SetActive(false);
    Shake(*closed, {0, 0, 7}, {.Duration = ShakeSeconds, .Then = [this] { SpringOpen(); }});
}

void CoinChestAnimation::SpringOpen() {
    closed->SetActive(false);
    open->SetActive(true);
    shine->SetActive(true);
    TweenFrom(*open, TweenProperty::Scale, {0.8F, 0.8F, 1}, {.Duration = 0.35F, .Shape = Ease::BackOut});
    TweenFrom(*shine, TweenProperty::Scale, {0, 0, 1}, {.Duration = 0.5F, .Shape = Ease::CubicOut});
    for (size_t i = 0; i < coins.size(); ++i) Throw(*coins[i], i, coins.size());
}

// --- The popups

void CoinChestNotification::Bind(Bindings& bind) {
    bind("DescriptionText", descriptionText)("BuyPriceAmount", buyPriceAmount)("RewardPriceAmount", rewardPriceAmount);
    bind("Chest", chest)("OnBuyButtonClicked", &CoinChestNotification::OnBuyButtonClicked);
    bind("OnShopButtonClicked", &CoinChestNotification::OnShopButtonClicked);
}

void CoinChestNotification::ProcessData(StandardNotificationData& /*data*/) {
    const Service<CoinChestManager> manager;
    const VOPrice& price = manager->BuyPrice();
    const VOPrice& reward = manager->RewardPrice();
    descriptionText->SetText(
        Loca::Get("popup_coinchest_description", {{"buyAmount", StringUtils::FormatNumber(price.Price)},
                                                  {"rewardAmount", StringUtils::FormatNumber(reward.Price)}}));
    buyPriceAmount->SetPrice(price);
    rewardPriceAmount->SetPrice(reward);
    chest->Play();
}

void CoinChestNotification::OnBuyButtonClicked() {
    CloseInstant();
    Service<CoinChestManager>()->BuyCoinChest();
}

void CoinChestNotification::OnShopButtonClicked() {
    CloseInstant();
    if (const Service<IPremiumStore> store; store) store->Open();
}

void CoinChestRewardNotification::Bind(Bindings& bind) { bind("DescriptionText", descriptionText)("Chest", chest); }

void CoinChestRewardNotification::ProcessData(StandardNotificationData& data) {
    descriptionText->SetText(data.Content);
    chest->Play();
}

// --- The button in the park

void CoinChestButton::Bind(Bindings& bind) { bind("OnClick", &CoinChestButton::OnClick); }

void CoinChestButton::OnAwake() {
    bus->Subscribe<CoinChestChangedMessage>(this, &CoinChestButton::Refresh);
    Refresh();
}

void CoinChestButton::Refresh() {
    const Service<CoinChestManager> manager;  // None before the login.
    Host().SetActive(manager && manager->IsThere());
}

void CoinChestButton::OnClick() {
    bus->Publish(Popup<CoinChestNotification>(this, std::make_shared<StandardNotificationData>()));
}

}  // namespace Verantis::Pavilo
