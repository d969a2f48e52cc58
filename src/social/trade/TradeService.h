#pragma once

#include <string>
#include <vector>

#include "backend/JsonCall.h"
#include "social/trade/TradeRecords.h"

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

// The calls of the trade that cost nothing; the others are payments.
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

}  // namespace Verantis::Pavilo
