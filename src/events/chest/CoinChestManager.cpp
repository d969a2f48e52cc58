/*
 * Keeps track of whether the chest is there and until when, and buys it. Changes of money and
 * messages from the park lead to a delayed question, while reaching the threshold level can ask at
 * once. Receive() turns each answer into state and sets the timer that takes the chest away at its
 * end. Changes of isThere go through SetThere(), which tells the views.
 */
#include "events/chest/CoinChestManager.h"

#include <utility>

#include "backend/Balance.h"
#include "backend/IGameConstants.h"
#include "backend/UserMessages.h"
#include "core/ILocalization.h"
#include "core/ServiceManager.h"
#include "events/chest/CoinChestMessages.h"
#include "events/chest/CoinChestNotification.h"
#include "events/chest/CoinChestService.h"
#include "park/model/ParkMessages.h"
#include "store/IPaymentManager.h"
#include "ui/popups/NotificationIcons.h"
#include "ui/popups/StandardPopup.h"

namespace Verantis::Pavilo {

static const Offer<CoinChestManager> offerCoinChestManager;

namespace {

constexpr const char* BuyOptionOfChest = "buy_coin_chest";
constexpr const char* BuyOptionOfReward = "reward_coin_chest";
constexpr const char* LevelThreshold = "coins_chest_level_threshold";
constexpr const char* CoinsThreshold = "coins_chest_coins_threshold";

constexpr double SecondsBetweenQuestions = 10;  // Money comes all the time.

}  // namespace

CoinChestManager::CoinChestManager(IMessageBus* bus, CoinChestService* service, IPaymentManager* payments,
                                   IBalanceProvider* balances, IUserLevelProvider* levels)
    : InitializableService(bus), service(service), payments(payments), balances(balances), levels(levels) {}

void CoinChestManager::InitializeSelf() {
    Listen(service->getCoinChest.OnComplete, &CoinChestManager::Receive);
    Listen(service->buyCoinChest.OnComplete, &CoinChestManager::OnBought);
    Listen<BalanceChanged>(&CoinChestManager::AskSoon);
    Listen<ParkMessage>(&CoinChestManager::AskSoon);
    Listen<LevelUp>(&CoinChestManager::OnLevelUp);
}

void CoinChestManager::DeInitializeSelf() { SetThere(false); }

// The content of the chest is kept as a buy option too: its price is the amount the player gets.
// Ask() makes sure that both options are known before a chest can appear.
const VOPrice& CoinChestManager::BuyPrice() const { return payments->GetBuyOption(BuyOptionOfChest); }
const VOPrice& CoinChestManager::RewardPrice() const { return payments->GetBuyOption(BuyOptionOfReward); }

// --- Whether it is there

// Without its prices it stays away. They may come long after the start.
void CoinChestManager::Ask() {
    if (payments->HasBuyOption(BuyOptionOfChest) && payments->HasBuyOption(BuyOptionOfReward)) service->getCoinChest();
}

void CoinChestManager::AskSoon() {
    if (Const::HasReachedLevel(LevelThreshold)) asking.Within(SecondsBetweenQuestions);
}

// Who reaches its level with hardly any diamonds sees it at once.
void CoinChestManager::OnLevelUp(const LevelUp& message) {
    if (!Const::Has(LevelThreshold) || !Const::Has(CoinsThreshold)) return;
    // Only the exact level counts: with a threshold of 5, reaching 5 may ask, reaching 6 does not.
    // The second threshold is compared with diamonds, whatever its key says.
    if (message.NewLevel.Level != Const::GetWhole(LevelThreshold)) return;
    if (balances->GetBalance().Premium < Const::GetWhole(CoinsThreshold)) Ask();
}

void CoinChestManager::Receive(const GetCoinChestResponse& answer) {
    // Set before SetThere(), so that whoever hears of the change reads the new end from
    // SecondsLeft().
    end = answer.ValidUntilDelta.value_or(DeltaTime());
    SetThere(answer.Success);
    // The timer of an earlier answer must not take away the chest of this one. A chest without a
    // known end gets no timer and stays until another answer or a purchase.
    leaving.Cancel();
    if (answer.Success && !end.Passed()) leaving.In(end.Remaining());
}

void CoinChestManager::SetThere(bool value) {
    // The new value is stored before the message goes out, and an unchanged one sends nothing: two
    // answers in a row that it is there publish once at most.
    if (std::exchange(isThere, value) != value) bus->Publish(CoinChestChangedMessage(this));
}

// --- The purchase

void CoinChestManager::BuyCoinChest() {
    if (balances->IsSufficientCheckWithPopup(BuyPrice())) service->buyCoinChest();
}

void CoinChestManager::OnBought(const Json& answer) {
    // Bought or too late, the chest is gone in both cases, so this comes before the look at the
    // answer.
    SetThere(false);
    balances->RefreshBalance();
    // Only an explicit false means too late. An answer without the key counts as a purchase.
    if (answer.Has("success") && !answer["success"].Flag()) {
        return bus->Publish(Popup(this, {.Title = Loca::Get("popup_coinchest_gone_title"),
                                         .Content = Loca::Get("popup_coinchest_gone_description"),
                                         .Icon = NotificationIcons::AdvisorDirector}));
    }
    // The amount is put into the text here, as the reward popup shows Content just as it gets it.
    auto data = std::make_shared<INotificationData>();
    data->Title = Loca::Get("popup_coinchest_reward_title");
    data->Content = Loca::Get("popup_coinchest_reward_description", {{"amount", RewardPrice().Price}});
    bus->Publish(Popup<CoinChestRewardNotification>(this, data, {{TextButton("alert_button_ok")}}));
}

}  // namespace Verantis::Pavilo
