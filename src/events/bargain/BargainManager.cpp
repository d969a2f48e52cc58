/*
 * Holds the current bargain, refreshes it on a timer and leads the player from the announcement to
 * the purchase. Ask sends the question, Receive stores the answer, publishes the change and tries
 * to announce it; game ticks repeat that try until nothing stands in the way. A purchase runs from
 * PurchaseClicked, which asks for the amount, through BuyCard, which checks sale and balance, to
 * OnBought, which updates money and cards. Popups carry copies of the bargain, so Sells compares
 * them with the one held here.
 */
#include "events/bargain/BargainManager.h"

#include <algorithm>

#include "backend/Balance.h"
#include "cards/CardImage.h"
#include "cards/CardMessages.h"
#include "cards/CardNotifications.h"
#include "cards/ICardManager.h"
#include "core/ILocalization.h"
#include "core/ServiceLocator.h"
#include "core/ServiceManager.h"
#include "engine/app/Application.h"
#include "events/bargain/BargainMessages.h"
#include "events/bargain/BargainNotification.h"
#include "events/bargain/BargainService.h"
#include "park/model/ParkMessages.h"
#include "ui/popups/Announcements.h"
#include "ui/popups/NotificationIcons.h"
#include "ui/popups/StandardPopup.h"
#include "ui/windows/Navigator.h"

namespace Verantis::Pavilo {

static const Offer<BargainManager> offerBargainManager;
static const OfferAlias<IBargainManager, BargainManager> offerInterface;

void BargainManager::InitializeSelf() {
    Listen(service->getCurrentBargain.OnComplete, &BargainManager::Receive);
    Listen(service->buyBargain.OnComplete, &BargainManager::OnBought);
    Listen(service->buyBargain.OnError, [this] { asking.In(0); });  // The back end may have another one by now.
    Listen<GameTickMessage>(&BargainManager::TellOnce);
    constexpr double Settling = 120;  // Who has just started the game has other things on their mind.
    silentUntil = RealTime() + Settling;
    // With the clock at 30, the first question waits 90 seconds and the silence ends at 150; with
    // the clock past 120 the difference is negative, though announcements still wait their full
    // 120 seconds.
    asking.In(Settling - RealTime());  // The clock began with the program: who logs in anew needn't wait.
}

void BargainManager::DeInitializeSelf() {
    bargain.reset();
    pause.Reset();
}

void BargainManager::Ask() {
    // The next question is set before this one goes out, so the asking continues even if no answer
    // comes.
    asking.In(pause.Next());
    service->getCurrentBargain();
}

void BargainManager::Receive(const std::optional<VOBargain>& answer) {
    // Must be stored before the message below goes out, because the button and the open popup
    // react by asking this manager for its bargain. Without a next time that is still ahead, the
    // question set in Ask stands.
    bargain = answer;
    if (bargain && bargain->NextBargainTime && !bargain->NextBargainTime->Passed()) {
        asking.In(bargain->NextBargainTime->Remaining());
        pause.Reset();
    }
    bus->Publish(BargainChangedMessage(this));
    TellOnce();
}

// Whoever is busy in a window is told later.
void BargainManager::TellOnce() {
    constexpr int DaysOfSilence = 3;  // Bargains are the least of what speaks up by itself.
    if (!bargain || !bargain->IsOnSale() || RealTime() < silentUntil || Navigator::IsWindowOpen()) return;
    // Id and card together, such as 7:812, so the same id with another card is announced anew.
    const std::string name = std::to_string(bargain->Id) + ":" + std::to_string(bargain->CardId);
    if (MayAnnounceOnce("tambm_bargain_shown", name, DaysOfSilence)) ShowPopup(PopupPriority::PriorityNewTasks);
}

bool BargainManager::Sells(const VOBargain& chosen) const {
    return bargain && bargain->IsSame(chosen) && bargain->IsOnSale();
}

bool BargainManager::IsBargain(const VOCard& card) const {
    return bargain && bargain->IsOnSale() && bargain->CardId == card.Id;
}

VOPrice BargainManager::PriceOf(const VOCard& card) const {
    return IsBargain(card) ? bargain->PriceOf(card, 1) : card.Price;
}

// Nobody should find out afterwards what it would have cost.
bool BargainManager::SellsInstead(const VOCard& card) {
    if (!IsBargain(card)) return false;
    PurchaseClicked(*bargain);
    return true;
}

// --- Popups

void BargainManager::OpenPopup() {
    if (bargain && bargain->IsOnSale()) ShowPopup(PopupPriority::PriorityUserInteraction);
}

void BargainManager::ShowPopup(PopupPriority priority) {
    // Reads the bargain unchecked: callers must have made sure that there is one, as TellOnce and
    // OpenPopup do.
    const CardPointer card = Service<ICardManager>()->GetCard(bargain->CardId);
    if (!card) return;
    auto data = std::make_shared<BargainNotificationData>();
    data->Title = Loca::Get("bargain_title");
    data->Content = card->Translation();
    data->Picture = CardImage::Of(card);
    data->Bargain = *bargain;
    data->Priority = priority;
    bus->Publish(Popup<BargainNotification>(this, data));
}

void BargainManager::PurchaseClicked(const VOBargain& chosen) {
    const CardPointer card = Service<ICardManager>()->GetCard(chosen.CardId);
    if (!card) return;
    const auto data = std::make_shared<BuyCardNotificationData>(card);
    data->Content += "\n" + Loca::Get("bargain_title") + "!";
    // Captures a copy, since chosen may refer to the bargain held here, which the next answer
    // replaces. The price follows the amount and is rounded once for the total, not for each
    // piece.
    data->PriceOf = [card, chosen](int amount) { return chosen.PriceOf(*card, amount); };
    const auto buy = [this, chosen](INotification& popup) {
        BuyCard(chosen, DataOf<BuyCardNotificationData>(popup).Amount);
    };
    bus->Publish(Popup<BuyCardNotification>(this, data, {{TextButton("alert_button_buy", buy)}}));
}

// --- The purchase

void BargainManager::BuyCard(const VOBargain& chosen, int amount) {
    const CardPointer card = Service<ICardManager>()->GetCard(chosen.CardId);
    // The sale may have ended, or another bargain begun, while the popup was open.
    if (!card || !Sells(chosen)) {
        return bus->Publish(Popup(this, {.Title = Loca::Get("bargain_over_title"),
                                         .Content = Loca::Get("bargain_over_text"),
                                         .Icon = NotificationIcons::AdvisorDirector}));
    }
    const Service<IBalanceProvider> balances;
    if (!balances->IsSufficientCheckWithPopup(chosen.PriceOf(*card, amount))) return;
    // Only the amount is sent, not the chosen bargain, hence the comparison in Sells beforehand.
    balances->WhenBooked([this, amount] { service->buyBargain(amount); });
}

void BargainManager::OnBought(const BargainBuyResponse& answer) {
    const Service<IBalanceProvider> balances;
    // What the answer brings is used directly; a missing balance or card is asked for separately.
    answer.Money ? balances->SetBalance(*answer.Money) : balances->RefreshBalance();
    answer.Card ? Service<ICardManager>()->UpdateUserCard(*answer.Card) : bus->Publish(UserCardsUpdateRequired(this));
}

}  // namespace Verantis::Pavilo
