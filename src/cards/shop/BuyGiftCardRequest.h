/*
 * Declares a purchase that differs from BuyCardRequest in who gets the cards: it keeps the
 * receiver, and replaces how the request is sent and how its result is handled.
 */
#pragma once

#include "cards/CardPayments.h"
#include "cards/CardService.h"
#include "cards/ShopWindowAction.h"

namespace Verantis::Pavilo {

// The player pays, a friend gets the cards.
class BuyGiftCardRequest : public BuyCardRequest {
public:
    BuyGiftCardRequest(CardPointer card, int amount, GiftReceiver receiver)
        : BuyCardRequest(std::move(card), amount), Friend(std::move(receiver)) {}
    const GiftReceiver Friend;

protected:
    void PerformPurchase() override;
    void OnPerformPurchaseResult(BuyCardResponse response) override;
};

}  // namespace Verantis::Pavilo
