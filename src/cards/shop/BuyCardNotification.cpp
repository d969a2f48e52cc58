#include "cards/shop/BuyCardNotification.h"

#include <algorithm>

#include "cards/CardImage.h"
#include "engine/data/Text.h"
#include "engine/widgets/Label.h"
#include "ui/parts/AmountPicker.h"
#include "ui/parts/CurrencyLabel.h"

namespace Verantis::Pavilo {

static const Views<BuyCardNotification> knownBuyCardNotification;

BuyCardNotificationData::BuyCardNotificationData(const CardPointer& card)
    : Card(card), UserMoney(Service<IBalanceProvider>()->ShownBalance()) {
    const std::string stack = card->StackSize > 1 ? "(" + std::to_string(card->StackSize) + ")" : "";
    const TextTokens tokens{{"item", card->Translation()}, {"stacksize", stack}};
    Title = Replace(std::string(Trim(Loca::Get("popup_buy_card_title", tokens))), "  ", " ");
    Content = Loca::Get("popup_buy_card_premium_text", tokens);
    ShowInForeignPark = true;
}

void BuyCardNotification::Bind(Bindings& bind) {
    bind("Picture", image)("TextLabel", text)("Amount", amount)("PriceLabel", price);
    if (amount) amount->OnAmountChanged.Connect(this, &BuyCardNotification::UpdatePrice);
}

void BuyCardNotification::ProcessData(BuyCardNotificationData& shown) {
    data = &shown;
    if (!data->Card) data->Card = std::make_shared<VOCard>();  // Nothing but a look at the popup.
    image->SetCard(data->Card);
    text->SetText(data->Content);
    constexpr int MostAtOnce = 999;
    amount->Host().SetActive(!data->Card->Unique);
    amount->Setup(1, MostAtOnce, 1);
}

void BuyCardNotification::UpdatePrice() {
    if (!data) return;
    data->Amount = std::max(1, amount->Amount());
    const VOPrice total = data->PriceOf ? data->PriceOf(data->Amount) : data->Card->Price.Times(data->Amount);
    const bool isTooMuch = data->UserMoney && !data->UserMoney->IsSufficient(total);
    price->SetPrice(total);
    price->Host().GetBelow<Label>()->Tint = isTooMuch ? Color{1, 0.35F, 0.25F, 1} : Color{1, 1, 1, 1};
}

}  // namespace Verantis::Pavilo
