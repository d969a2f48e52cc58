#pragma once

#include "cards/parts/CardPartDetailViewModel.h"
#include "social/trade/TradeRecords.h"

namespace Verantis::Pavilo {

// A part in a popup about trade. It may stand for any that is as rare, and says so.
class TradeCardViewModel : public CardViewModel {
public:
    void Bind(Bindings& bind) override;
    void Refresh() override;

private:
    Ref<Widget> anyPart, rarityName;
};

// One of the two parts of an offer, with how many of them the player has.
class TradeOfferCardViewModel : public CardPartDetailViewModel {
public:
    VOTradeOffer Offer;
};

}  // namespace Verantis::Pavilo
