/*
 * Fills a popup that advertises a bonus of cards and coins together with the smallest payment in
 * the store's currency. ProcessData puts amount and currency into both texts and shows the prizes;
 * a click goes to the delegate that came with the data.
 */
#include "events/bonus/BonusActionNotification.h"

#include <algorithm>
#include <cmath>

#include "cards/ICardManager.h"
#include "engine/data/Text.h"
#include "engine/widgets/Label.h"
#include "store/StorePaymentManager.h"
#include "ui/parts/CurrencyLabel.h"

namespace Verantis::Pavilo {

static const Views<BonusActionNotification> knownBonusActionNotification;

void BonusActionNotification::Bind(Bindings& bind) {
    bind("TextLabel", textLabel)("ContentLabel", contentLabel)("Cards", cards)("Coins", coins);
    bind("OnClick", &BonusActionNotification::OnClick);
}

std::shared_ptr<INotificationData> BonusActionNotification::ExampleData() const {
    auto example = std::make_shared<BonusActionNotificationData>();
    example->Bonus = {.Cards = {Service<ICardManager>()->GetShopCards().front()->Id}, .Coins = 1000, .Name = {}};
    return example;
}

// Diamonds cost so little in some currencies that nothing would be left of the price.
static int SmallestPayment(float exchangeFactor, int price) {
    // The price is in tenths, hence the division: a factor of 2 and a price of 25 give 5, while
    // 0.5 and 15 give 0.75, which floors to 0 and is raised to 1.
    return std::max(1, static_cast<int>(std::floor(exchangeFactor / 10 * static_cast<float>(price))));
}

void BonusActionNotification::ProcessData(BonusActionNotificationData& shown) {
    // Only a pointer is kept, and OnClick uses it later, so the data must live as long as the
    // popup.
    data = &shown;
    const Service<StorePaymentManager> store;
    const TextTokens tokens{{"amount", SmallestPayment(store->GetBaseExchangeFactor(), data->TenthsOfDiamonds)},
                            {"currency", std::string(Trim(store->GetCurrency()))}};
    textLabel->SetText(Loca::Get("starter_package_content", tokens));
    contentLabel->SetText(Loca::Get("starter_package_lower_text", tokens));
    OrderedMap<int, int> counts;
    // Repeated ids become one entry with a count: 5, 5, 8 gives two of card 5 and one of card 8.
    for (const int card : data->Bonus.Cards) ++counts[card];
    cards.UpdateData(FindRewardCards(counts));
    coins->SetPrice({.Price = data->Bonus.Coins});
    coins->Host().SetActive(data->Bonus.Coins > 0);
}

void BonusActionNotification::OnClick() {
    if (data->ClickDelegate) data->ClickDelegate(*this);
}

}  // namespace Verantis::Pavilo
