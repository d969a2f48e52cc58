#pragma once

#include "cards/Card.h"
#include "store/PaymentRequest.h"

namespace Verantis::Pavilo {

struct BuyCardResponse : PaymentAnswer<CardPointer> {};  // With what the player has now; may be null.

struct UnlockCardData {
    CardPointer Card;
    void Fields(JsonFields& json) { json("card", Card); }
};
struct UnlockCardResponse : PaymentAnswer<UnlockCardData> {};

class CardPaymentService : public BaseService {
public:
    explicit CardPaymentService(IRemoteServices* remoting);
    ~CardPaymentService() override;

    TsJsonCall<BuyCardResponse(int cardId, int amount)> buyCard{*this, "buyCard"};
    TsJsonCall<UnlockCardResponse(int cardId)> unlockCard{*this, "unlockCard"};
    TsJsonCall<BuyCardResponse(int cardId, int friendId, int amount)> buyGiftCardForFriend{*this,
                                                                                           "buyGiftCardForFriend"};
};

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
