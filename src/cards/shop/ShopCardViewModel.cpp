/*
 * Fills the view of one card in a shop. To what CardViewModel shows it adds marks for cards in the
 * park and for new ones, the event's money, a female's picture and a discount. SetData keeps the
 * entry and hands its card on, and Refresh draws from both.
 */
#include "cards/shop/ShopCardViewModel.h"

#include <cmath>

#include "backend/ILevel.h"
#include "cards/CardImage.h"
#include "cards/CardUtils.h"
#include "core/StringUtils.h"
#include "engine/widgets/Image.h"
#include "events/IBargainManager.h"
#include "events/ISeasonEventManager.h"

namespace Verantis::Pavilo {

static const Views<ShopCardViewModel> knownShopCardViewModel;

void ShopCardViewModel::Bind(Bindings& bind) {
    CardViewModel::Bind(bind);
    bind("InPark", inPark)("NewLabel", newLabel)("EventBackground", eventBackground);
    bind("EventCurrencyTexture", eventCurrencyTexture);
    bind.Optional("Females", females).Optional("Female", female).Optional("Sale", sale);
}

void ShopCardViewModel::SetData(const ShopCard& value) {
    // Kept before SetCard, so that whatever this sets off already sees the new entry's flags.
    entry = value;
    SetCard(value.Card);
}

void ShopCardViewModel::Refresh() {
    CardViewModel::Refresh();
    if (!Card()) return;
    inPark->SetShown(entry.InPark > 0 && !entry.IsGift);
    // Only cards of exactly the player's level are new: at level 7 those from level 7, no longer
    // those from 6.
    newLabel->SetShown(Card()->Price.MinLevel == Service<IUserLevelProvider>()->Level().Level);
    ShowEventCurrency();
    // A view that binds Females has to bind Female too, since ShowFemale uses both.
    if (females) ShowFemale();
    ShowSale();
}

VOPrice ShopCardViewModel::ShownPrice() const {
    const Service<IBargainManager> bargains;
    // Gifts and locked cards keep the usual price, and so does every card while there is no
    // bargain manager.
    return bargains && !entry.IsGift && !Locked() ? bargains->PriceOf(*Card()) : Card()->Price;
}

// She may move in first.
void ShopCardViewModel::ShowFemale() {
    females->SetActive(CardUtils::GetFemaleImageSprite(*Card()) != nullptr);
    female->SetCard(Card(), true);
}

// Otherwise the bargain of the day would only look like another price.
void ShopCardViewModel::ShowSale() {
    const auto usual = static_cast<float>(Card()->Price.Price);
    // A usual price of 200 and a shown one of 150 give 25. A free card gives 0, a raised price a
    // negative number, and both leave the text empty.
    const float percent = usual > 0 ? 100 - 100 * static_cast<float>(ShownPrice().Price) / usual : 0;
    Tell(sale, percent >= 1 ? "-" + StringUtils::FormatPercent(std::round(percent)) : "");
}

// What the card brings for the event of the season.
void ShopCardViewModel::ShowEventCurrency() {
    const Service<ISeasonEventManager> events;
    const int amount = events ? events->GetEventCurrencyForCard(Card()->Id) : 0;
    Tell(eventBackground, amount > 0 ? std::to_string(amount) : "");
    // A positive amount can only have come from events, so they need no second check.
    if (amount > 0) eventCurrencyTexture->SetSprite(events->CurrencySprite());
}

}  // namespace Verantis::Pavilo
