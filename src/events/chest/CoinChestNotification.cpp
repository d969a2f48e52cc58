/*
 * Draws the chest in the park and in its popups. The button opens the offer, whose buy button
 * closes it and leaves the purchase to CoinChestManager; the reward popup is published from there.
 * Both popups start the same animation with Play(), which only sets the time back to 0. OnFrame()
 * works out the whole picture from that time, so nothing else has to be reset.
 */
#include "events/chest/CoinChestNotification.h"

#include <algorithm>
#include <cmath>

#include "core/DateUtils.h"
#include "core/ILocalization.h"
#include "engine/scene/Tween.h"
#include "engine/widgets/Label.h"
#include "events/chest/CoinChestManager.h"
#include "store/IPremiumStore.h"
#include "ui/parts/CurrencyLabel.h"

namespace Verantis::Pavilo {

static const Views<CoinChestAnimation, CoinChestNotification, CoinChestRewardNotification, CoinChestButton>
    knownCoinChestNotification;

// --- The chest

namespace {

// Seconds.
constexpr float ShakeTime = 0.7F;
constexpr float OpeningTime = 0.4F;
// For each coin. The last one starts 0.2 seconds after the opening, so the whole show takes 0.7 +
// 0.2 + 0.9 = 1.8 seconds.
constexpr float FlightTime = 0.9F;

// Stays at 0 before the start and at 1 after the end, so callers may pass negative or late times.
float Share(float time, float duration) { return std::clamp(time / duration, 0.0F, 1.0F); }

// In a bow to its side: -1 is left, 1 is right.
void PlaceCoin(SceneObject& coin, float side, float share) {
    constexpr float Width = 120;
    constexpr float Height = 130;
    constexpr float Fall = 60;
    // 0 at both ends, highest halfway, and 30 percent lower for the outermost coins. Halfway, the
    // middle coin is at (0, 100) and the rightmost at (60, 61); each ends 60 below its start.
    const float bow = 4 * share * (1 - share) * (1 - 0.3F * std::abs(side));
    coin.SetLocalPosition({side * Width * share, Height * bow - Fall * share, 0});
    // Hidden before its flight and again after it.
    coin.SetActive(share > 0 && share < 1);
}

}  // namespace

void CoinChestAnimation::Bind(Bindings& bind) { bind("Closed", closed)("Open", open)("Shine", shine)("Coin", coins); }

void CoinChestAnimation::OnFrame(float gameSeconds) {
    time += gameSeconds;
    // Negative while the chest still shakes.
    const float opened = time - ShakeTime;
    closed->SetActive(opened < 0);
    open->SetActive(opened >= 0);
    shine->SetActive(opened >= 0);
    // The swing dies down from 7 to 0 as the opening comes near: after 0.35 seconds it is 3.5.
    closed->SetLocalRotation(Quaternion::Euler({0, 0, 7 * std::sin(45 * time) * Share(-opened, ShakeTime)}));
    // Grows from 0.8 to 1, and goes a little beyond 1 on the way because of BackOut.
    const float size = 0.8F + 0.2F * Eased(Ease::BackOut, Share(opened, OpeningTime));
    const float light = Eased(Ease::CubicOut, Share(opened, OpeningTime));
    open->SetLocalScale({size, size, 1});
    shine->SetLocalScale({light, light, 1});
    for (size_t i = 0; i < coins.size(); ++i) {
        // Spreads the coins from left to right: five of them get the sides -1, -0.5, 0, 0.5 and 1,
        // and start up to 0.2 seconds apart in that order.
        const float place = static_cast<float>(i) / static_cast<float>(coins.size() - 1);
        PlaceCoin(*coins[i], 2 * place - 1, Share(opened - 0.2F * place, FlightTime));
    }
}

// --- The popups

void CoinChestNotification::Bind(Bindings& bind) {
    bind("DescriptionText", descriptionText)("BuyPriceAmount", buyPriceAmount)("RewardPriceAmount", rewardPriceAmount);
    bind("Chest", chest)("OnBuyButtonClicked", &CoinChestNotification::OnBuyButtonClicked);
    bind("OnShopButtonClicked", &CoinChestNotification::OnShopButtonClicked);
}

void CoinChestNotification::ProcessData(INotificationData& /*data*/) {
    const Service<CoinChestManager> manager;
    const VOPrice& price = manager->BuyPrice();
    const VOPrice& reward = manager->RewardPrice();
    descriptionText->SetText(
        Loca::Get("popup_coinchest_description", {{"buyAmount", price.Price}, {"rewardAmount", reward.Price}}));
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
    OpenPremiumStore();
}

void CoinChestRewardNotification::Bind(Bindings& bind) { bind("DescriptionText", descriptionText)("Chest", chest); }

void CoinChestRewardNotification::ProcessData(INotificationData& data) {
    descriptionText->SetText(data.Content);
    chest->Play();
}

// --- The button in the park

void CoinChestButton::Bind(Bindings& bind) { bind("TimerLabel", timer)("OnClick", &CoinChestButton::OnClick); }

void CoinChestButton::Refresh() {
    const Service<CoinChestManager> manager;
    Host().SetActive(manager->IsThere());
    const double left = manager->SecondsLeft();
    // Without a known end the button can still be shown; its label then keeps its text.
    if (left <= 0) return;
    // Above a minute the time is rounded up to whole minutes: 90 seconds become 120. The last
    // minute is told in seconds.
    const double wholeMinutes = std::ceil(left / SecondsOfMinute) * SecondsOfMinute;
    const std::string time = DateUtils::DurationString(left > SecondsOfMinute ? wholeMinutes : left);
    timer->SetText(Loca::Get("menu_coin_chest_time_left", {{"time", time}}));
}

void CoinChestButton::OnClick() {
    // The data is empty, since the popup asks the manager for the prices itself.
    bus->Publish(Popup<CoinChestNotification>(this, std::make_shared<INotificationData>()));
}

}  // namespace Verantis::Pavilo
