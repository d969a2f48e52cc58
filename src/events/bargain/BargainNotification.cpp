/*
 * Shows the bargain in a popup and as a button in the park, both with a countdown. The popup works
 * on its own copy, taken in ProcessData, and closes when the time runs out or the manager no
 * longer sells that bargain. The button keeps no copy: it reads the manager's bargain at each
 * Refresh. Both hand clicks on to BargainManager.
 */
#include "events/bargain/BargainNotification.h"

#include <algorithm>

#include "cards/CardImage.h"
#include "cards/CardViewModel.h"
#include "cards/ICardManager.h"
#include "core/DateUtils.h"
#include "core/Logger.h"
#include "core/StringUtils.h"
#include "engine/data/DateTime.h"
#include "engine/widgets/Label.h"
#include "events/bargain/BargainManager.h"
#include "ui/parts/CurrencyLabel.h"

namespace Verantis::Pavilo {

static const Views<BargainNotification, BargainButton> knownBargainNotification;

static std::string TimeLeft(const VOBargain& bargain) {
    // Needs a RemainingTime, which both callers check first. A time already past shows as zero
    // rather than negative.
    return DateUtils::TimeSpanString(std::max(0.0, bargain.RemainingTime->Remaining()));
}

// --- The popup

void BargainNotification::Bind(Bindings& bind) {
    bind("Card", card)("ContentText", contentText)("OldPrice", oldPrice)("NewPrice", newPrice);
    bind("Bonus", bonus)("RemainingTime", remainingTime)("OnBuy", &BargainNotification::OnBuy);
}

std::shared_ptr<INotificationData> BargainNotification::ExampleData() const {
    auto data = std::make_shared<BargainNotificationData>();
    data->Bargain.CardId = Service<ICardManager>()->GetShopCards().front()->Id;
    data->Bargain.Discount = 0.8;
    data->Bargain.RemainingTime = DeltaTime(SecondsOfHour);
    return data;
}

void BargainNotification::ProcessData(BargainNotificationData& data) {
    Listen<BargainChangedMessage>(&BargainNotification::CloseWhenOver);
    bargain = data.Bargain;
    const CardPointer shown = Service<ICardManager>()->GetCard(bargain.CardId);
    if (!shown) return CloseInstant();  // The catalogue has changed meanwhile.
    card->SetCard(shown);
    contentText->SetText(shown->ReplacedDescription());
    oldPrice->SetPrice(shown->Price);
    newPrice->SetPrice(bargain.PriceOf(*shown, 1));
    // Discount is the factor that remains: 0.8 gives 100 - 80 = 20, shown with a minus in front.
    bonus->SetText("-" + StringUtils::FormatPercent(static_cast<float>(100 - 100 * bargain.Discount)));
}

void BargainNotification::OnFrame(float /*gameSeconds*/) {
    // Without an end time there is nothing to count down, and a popup that is already closing must
    // not be closed again.
    if (!bargain.RemainingTime || Closing()) return;
    remainingTime->SetText(TimeLeft(bargain));
    if (!bargain.IsOnSale()) CloseInstant();
}

void BargainNotification::CloseWhenOver() {
    // Sells compares id, card and factor, so a fresh answer with the same bargain leaves the popup
    // open.
    if (!Service<BargainManager>()->Sells(bargain)) CloseInstant();
}

void BargainNotification::OnBuy() {
    // Comes before closing, because the bargain passed by reference belongs to this popup.
    Service<BargainManager>()->PurchaseClicked(bargain);
    CloseInstant();
}

// --- The button in the park

void BargainButton::Bind(Bindings& bind) {
    bind("CardImageSprite", cardImageSprite)("TimerLabel", timerLabel)("OnClick", &BargainButton::OnClick);
}

void BargainButton::Refresh() {
    const auto& bargain = Service<BargainManager>()->GetBargain();
    const bool isOnSale = bargain && bargain->IsOnSale();
    const CardPointer card = isOnSale ? Service<ICardManager>()->GetCard(bargain->CardId) : nullptr;
    // Hidden without a sale, and also when the card is unknown; only the second case is logged
    // below.
    Host().SetActive(card != nullptr);
    if (card) {
        cardImageSprite->SetCard(card);
        timerLabel->SetText(TimeLeft(*bargain));
    } else if (isOnSale) {
        Logger::Log("BargainManager: Invalid cardid.", LogLevel::Warning);
    }
}

void BargainButton::OnClick() { Service<BargainManager>()->OpenPopup(); }

}  // namespace Verantis::Pavilo
