#pragma once

#include "cards/Card.h"
#include "cards/CardService.h"
#include "store/PaymentRequest.h"

namespace Verantis::Pavilo {

// Buys at once: whoever offers the card has asked how many.
class BuyCardRequest : public BasePaymentRequest<BuyCardResponse> {
public:
    BuyCardRequest(CardPointer card, int amount) : BasePaymentRequest({card->Price}, amount), Card(std::move(card)) {}
    const CardPointer Card;

protected:
    void PerformPurchase() override;
};

// Unlocks a card of the shop before the player has its level. It asks first.
class UnlockCardRequest : public BasePaymentRequest<UnlockCardResponse> {
public:
    UnlockCardRequest(CardPointer card, const VOPrice& price) : BasePaymentRequest({price}), Card(std::move(card)) {}
    const CardPointer Card;

protected:
    void OnValidatePriceSuccess() override;
    void PerformPurchase() override;
};

}  // namespace Verantis::Pavilo
