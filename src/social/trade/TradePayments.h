#pragma once

#include <string>

#include "social/trade/TradeRecords.h"
#include "store/PaymentRequest.h"

namespace Verantis::Pavilo {

struct TradeData {
    bool Traded = false;
    CardPointer GainedCard, LostCard;  // With what the player has of them now.
    void Fields(JsonFields& json) { json("traded", Traded)("gained_card", GainedCard)("lost_card", LostCard); }
};
struct InsertTradeOfferResponse : PaymentAnswer<TradeData> {};
struct AcceptTradeOfferResponse : PaymentAnswer<TradeData> {};
struct FinishTradeslotCooldownResponse : PaymentResponse {};

class TradePaymentService : public BaseService {
public:
    explicit TradePaymentService(IRemoteServices* remoting);
    ~TradePaymentService() override;

    // A requested card of 0 is any part as rare; a friend of -1 is everybody.
    TsJsonCall<InsertTradeOfferResponse(int offeredCardId, int requestedCardId, std::string slotType, bool randomTrade,
                                        int friendId, bool failIfNoMatch)>
        insertTradeOffer{*this, "insertTradeOffer"};
    TsJsonCall<AcceptTradeOfferResponse(int offerId, int offeredCardId, int requestedCardId, std::string slotType)>
        acceptTradeOffer{*this, "acceptTradeOffer"};
    TsJsonCall<FinishTradeslotCooldownResponse(int slotId)> accelerateTradeSlot{*this, "accelerateTradeSlot"};
};

// What the player gives for what, in which slot.
struct TradeWish {
    CardPointer Offer, Request;
    VOTradeSlot Slot;
    int FriendId = -1;           // Of the friendship; -1: for everybody.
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
