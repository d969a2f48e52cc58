#include "cards/shop/BuyCardNotification.h"

#include <algorithm>

#include "cards/CardImage.h"
#include "engine/data/Text.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/TextInput.h"
#include "ui/parts/CurrencyLabel.h"

namespace Verantis::Pavilo {

static const Views<BuyCardNotification> known;

BuyCardNotificationData::BuyCardNotificationData(const CardPointer& card)
    : Card(card), UserMoney(Service<IBalanceProvider>()->GetBalance()) {
    const std::string stack = card->StackSize > 1 ? "(" + std::to_string(card->StackSize) + ")" : "";
    const TextTokens tokens{{"item", card->Translation()}, {"stacksize", stack}};
    Title = Replace(std::string(Trim(Loca::Get("popup_buy_card_title", tokens))), "  ", " ");
    Content = Loca::Get("popup_buy_card_premium_text", tokens);
    ShowInForeignPark = true;
}

void BuyCardNotification::Bind(Bindings& bind) {
    bind("Picture", image)("TextLabel", text)("TextInput", textInput)("AmountChoice", amountChoice)("PriceLabel",
                                                                                                    price);
    bind("IncreaseAmount", &BuyCardNotification::IncreaseAmount)("DecreaseAmount",
                                                                 &BuyCardNotification::DecreaseAmount);
    bind("AmountLabelChanged", &BuyCardNotification::AmountLabelChanged);
}

void BuyCardNotification::ProcessData(BuyCardNotificationData& shown) {
    data = &shown;
    if (!data->Card) data->Card = std::make_shared<VOCard>();  // Nothing but a look at the popup.
    image->SetCard(data->Card);
    text->SetText(data->Content);
    amountChoice->SetShown(!data->Card->Unique);
    SetAmount(1);
}

// Who deletes the number is about to type another one.
void BuyCardNotification::AmountLabelChanged() {
    if (!data) return;
    if (!textInput->Value().empty()) return SetAmount(ParseWhole(textInput->Value()).value_or(1));
    data->Amount = 1;
    UpdatePrice();
}

void BuyCardNotification::SetAmount(int64_t value) {
    constexpr int64_t MostAtOnce = 999;
    data->Amount = static_cast<int>(std::clamp<int64_t>(value, 1, MostAtOnce));
    textInput->SetValue(std::to_string(data->Amount));
    UpdatePrice();
}

void BuyCardNotification::UpdatePrice() {
    const VOPrice total = data->PriceOf ? data->PriceOf(data->Amount) : data->Card->Price.Times(data->Amount);
    const bool isTooMuch = data->UserMoney && !data->UserMoney->IsSufficient(total);
    price->SetPrice(total);
    price->Host().GetBelow<Label>()->Tint = isTooMuch ? Color{1, 0.35F, 0.25F, 1} : Color{1, 1, 1, 1};
}

}  // namespace Verantis::Pavilo
