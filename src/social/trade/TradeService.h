#pragma once

#include <string>
#include <vector>

#include "backend/JsonCall.h"
#include "social/trade/TradeRecords.h"
#include "store/PaymentRequest.h"

namespace Verantis::Pavilo {

struct GetInsertPriceResponse {
    VOPrice Price;
    std::string Identifier;
    void Fields(JsonFields& json) { json("price", Price)("identifier", Identifier); }
};

struct CancelOfferResponse {
    bool Success = false;
    CardPointer Card;  // What the player has of it again.
    void Fields(JsonFields& json) { json("success", Success)("card", Card); }
};

// The calls about trade. What may cost something is a payment: see TradePayments.h.
class TradeService : public BaseService {
public:
    explicit TradeService(IRemoteServices* remoting);
    ~TradeService() override;

    TsJsonCall<std::vector<VOTradeSlot>()> getTradeSlots{*this, "getTradeSlots"};
    TsJsonCall<CancelOfferResponse(int offerId)> cancelOffer{*this, "cancelOffer"};
    // Offers of the first cards for the others. In groups, like offers are one entry.
    TsJsonCall<std::vector<VOTradeOffer>(bool groupMode, bool onlyFriends, bool ignoreRandomTrades,
                                         std::vector<int> ownCards, std::vector<int> requestedCards)>
        getOffers{*this, "getOffers"};
    TsJsonCall<GetInsertPriceResponse()> getInsertPrice{*this, "getInsertPrice"};
    TsJsonCall<Json(int offerId)> declineOffer{*this, "declineOffer"};
};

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

}  // namespace Verantis::Pavilo
