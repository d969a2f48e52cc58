#include "social/trade/TradeCards.h"

namespace Verantis::Pavilo {

static const Views<TradeCardViewModel, TradeOfferCardViewModel> knownTradeCards;

void TradeCardViewModel::Bind(Bindings& bind) {
    CardViewModel::Bind(bind);
    bind("AnyPart", anyPart);
}

void TradeCardViewModel::Refresh() {
    CardViewModel::Refresh();
    if (Card()) Tell(anyPart, Card()->IsRandom ? Card()->Description() : "");
}

}  // namespace Verantis::Pavilo
