#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "backend/JsonCall.h"
#include "backend/Price.h"
#include "core/DeltaTime.h"

namespace Verantis::Pavilo {

// Several things for one price, for a while.
struct VOPrimeOffer {
    int Id = 0;
    std::string Name;  // Of its texts.
    DeltaTime Expires;
    std::string Payout;  // "card:17:2;money:500"
    bool Seen = false;
    std::string Identifier, Behaviour;
    int64_t Price = 0;
    int64_t OriginalPrice = 0;  // That all this costs otherwise.
    std::string Currency;       // "premium"; everything else means coins.

    void Fields(JsonFields& json);
    VOPrice GetPrice() const;
    std::string TitleKey() const { return "prime_offer_" + Name + "_window_title"; }
    bool SellsTheSameAs(const VOPrimeOffer& other) const;
};

struct GetPrimeOffersResponse {
    std::vector<VOPrimeOffer> Offers;
    int TimeTillNextOffer = 0;  // Seconds.
    void Fields(JsonFields& json) { json("offers", Offers)("time_till_next_offer", TimeTillNextOffer); }
};

struct BuyPrimeOfferResponse {
    Json Data;  // What it brought, for the IRewardManager.
    void Fields(JsonFields& json) { json("data", Data); }
    void AfterRead() {
        if (!Data.IsObject()) throw JsonError("the answer doesn't say what the offer has brought");
    }
};

class PrimeOfferService : public BaseService {
public:
    explicit PrimeOfferService(IRemoteServices* remoting);
    ~PrimeOfferService() override;

    TsJsonCall<GetPrimeOffersResponse()> getOffers{*this, "getOffers"};
    TsJsonCall<BuyPrimeOfferResponse(int offerId)> buyOffer{*this, "buyOffer"};
    TsJsonCall<Json(int offerId)> setOfferSeen{*this, "setOfferSeen"};
};

}  // namespace Verantis::Pavilo
