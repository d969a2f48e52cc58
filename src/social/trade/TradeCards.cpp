/*
 * Lets a card in a trade popup stand for any part: once the base class has refreshed it, a random
 * card shows its description and hides its rarity.
 */
#include "social/trade/TradeCards.h"

namespace Verantis::Pavilo {

static const Views<TradeCardViewModel, TradeOfferCardViewModel> knownTradeCards;

void TradeCardViewModel::Bind(Bindings& bind) {
    CardViewModel::Bind(bind);
    bind("AnyPart", anyPart)("RarityName", rarityName);
}

void TradeCardViewModel::Refresh() {
    CardViewModel::Refresh();
    if (!Card()) return;
    Tell(anyPart, Card()->IsRandom ? Card()->Description() : "");
    if (Card()->IsRandom) rarityName->SetShown(false);  // The name of such a card says it.
}

}  // namespace Verantis::Pavilo
