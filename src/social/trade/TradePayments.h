#pragma once

#include <string>

#include "social/trade/TradeService.h"
#include "store/PaymentRequest.h"

namespace Verantis::Pavilo {

// What the player gives for what, in which slot.
struct TradeWish {
    CardPointer Offer, Request;
    VOTradeSlot Slot;
    int FriendId = -1;  // Of the friendship; -1: for everybody.
    std::string FriendName = {};
    bool FailIfNoMatch = false;  // Trades now or not at all.
};

// Both ask with the two cards before they trade.
class InsertTradeOfferRequest : public BasePaymentRequest<InsertTradeOfferResponse> {
public:
    explicit InsertTradeOfferRequest(TradeWish wish) : BasePaymentRequest({wish.Slot.Price}), wish(std::move(wish)) {}

protected:
    void OnValidatePriceSuccess() override;
    void PerformPurchase() override;

private:
    const TradeWish wish;
};

class AcceptTradeOfferRequest : public BasePaymentRequest<AcceptTradeOfferResponse> {
public:
    AcceptTradeOfferRequest(VOTradeOffer offer, const VOTradeSlot& slot)
        : BasePaymentRequest({slot.Price}), offer(std::move(offer)), slotType(slot.Identifier) {}

protected:
    void OnValidatePriceSuccess() override;
    void PerformPurchase() override;
    void OnFail(PaymentFailure failure, const std::string& detail) override;

private:
    const VOTradeOffer offer;
    const std::string slotType;
};

class FinishTradeslotCooldownRequest : public BasePaymentRequest<FinishTradeslotCooldownResponse> {
public:
    explicit FinishTradeslotCooldownRequest(const VOTradeSlot& slot)
        : BasePaymentRequest({slot.FinishPrice()}), slotId(slot.Id) {}

protected:
    void OnValidatePriceSuccess() override;
    void PerformPurchase() override;

private:
    const int slotId;
};

}  // namespace Verantis::Pavilo
