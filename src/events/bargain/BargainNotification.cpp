#include "events/bargain/BargainNotification.h"

#include "cards/CardImage.h"
#include "cards/CardViewModel.h"
#include "cards/ICardManager.h"
#include "core/Logger.h"
#include "core/StringUtils.h"
#include "engine/widgets/Label.h"
#include "events/bargain/BargainManager.h"
#include "events/bargain/BargainMessages.h"
#include "ui/parts/CurrencyLabel.h"

namespace Verantis::Pavilo {

static const Views<BargainNotification, BargainButton> known;

// --- The popup

void BargainNotification::Bind(Bindings& bind) {
    bind("Card", card)("ContentText", contentText)("OldPrice", oldPrice)("NewPrice", newPrice);
    bind("Bonus", bonus)("RemainingTime", remainingTime)("OnBuy", &BargainNotification::OnBuy);
}

std::shared_ptr<INotificationData> BargainNotification::ExampleData() const {
    auto data = std::make_shared<BargainNotificationData>();
    constexpr double Hour = 3600;
    data->Bargain.CardId = Service<ICardManager>()->GetShopCards().front()->Id;
    data->Bargain.Discount = 0.8;
    data->Bargain.RemainingTime = DeltaTime(Hour);
    return data;
}

void BargainNotification::ProcessData(BargainNotificationData& data) {
    Listen<BargainChangedMessage>(&BargainNotification::CloseWhenOver);
    bargain = data.Bargain;
    const CardPointer shown = Service<ICardManager>()->GetCard(bargain.CardId);
    card->SetCard(shown);
    contentText->SetText(shown->ReplacedDescription());
    oldPrice->SetPrice(shown->Price);
    newPrice->SetPrice(bargain.PriceOf(*shown, 1));
    bonus->SetText("-" + StringUtils::FormatNumber(static_cast<float>(100 - 100 * bargain.Discount)) + "%");
}

void BargainNotification::OnFrame(float /*gameSeconds*/) {
    if (!bargain.RemainingTime || Closing()) return;
    remainingTime->SetText(bargain.RemainingTime->GetRemainingTimeString());
    if (!bargain.IsOnSale()) CloseInstant();
}

void BargainNotification::CloseWhenOver() {
    if (!Service<BargainManager>()->Sells(bargain)) CloseInstant();
}

void BargainNotification::OnBuy() {
    Service<BargainManager>()->PurchaseClicked(bargain);
    CloseInstant();
}

// --- The button in the park

void BargainButton::Bind(Bindings& bind) {
    bind("CardImageSprite", cardImageSprite)("TimerLabel", timerLabel)("OnClick", &BargainButton::OnClick);
}

void BargainButton::OnAwake() {
    bus->Subscribe<BargainChangedMessage>(this, &BargainButton::Setup);
    Setup();
}

void BargainButton::Setup() {
    const Service<BargainManager> manager;  // None before the login.
    const auto bargain = manager ? manager->GetBargain() : std::nullopt;
    const CardPointer card = bargain ? Service<ICardManager>()->GetCard(bargain->CardId) : nullptr;
    if (bargain && bargain->IsOnSale() && !card) {
        Logger::Log("BargainManager: Invalid cardid.", LogLevel::Warning);
    }
    if (card) cardImageSprite->SetCard(card);
    timer = card ? bargain->RemainingTime : std::nullopt;
    Host().SetActive(timer && !timer->Passed());
}

void BargainButton::OnFrame(float /*gameSeconds*/) {
    if (!timer) return;
    timerLabel->SetText(timer->GetRemainingTimeString());
    if (timer->Passed()) Host().SetActive(false);
}

void BargainButton::OnClick() { Service<BargainManager>()->OpenPopup(); }

}  // namespace Verantis::Pavilo
