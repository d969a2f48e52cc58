/*
 * Declares the back end's booster calls, each as a member that names its remote method and the
 * types of its arguments and answer. BoosterManager uses those of BoosterService, and the payment
 * requests use those of BoosterPaymentService.
 */
#pragma once

#include "backend/JsonCall.h"
#include "cards/boosters/BoosterRecords.h"
#include "store/PaymentRequest.h"

namespace Verantis::Pavilo {

// The calls about boosters. Buying is a payment: see BoosterPayments.h.
class BoosterService : public BaseService {
public:
    explicit BoosterService(IRemoteServices* remoting);
    ~BoosterService() override;

    TsJsonCall<GetBoosterCountResponse()> getBoosterCount{*this, "getBoosterCount"};
    TsJsonCall<GetOpenBoosterResponse()> getOpenBooster{*this, "getOpenBooster"};
    TsJsonCall<RevealCardResponse(int boosterId, int slotId)> revealCard{*this, "revealCard"};
    // The manager doesn't read this answer; it asks getOpenBooster afterwards.
    TsJsonCall<Json(int qualityId)> openBooster{*this, "openBooster"};
    // One answer for each card. An empty list makes the manager fetch the game again.
    TsJsonCall<std::vector<RevealCardResponse>(int boosterId)> revealRandomBoosterCards{*this,
                                                                                        "revealRandomBoosterCards"};
    TsJsonCall<std::vector<CardPointer>(int boosterId)> redeemCards{*this, "endBoosterGame"};
};

struct BuyBoosterData {
    // What was really bought: the window adds this quality and count to its packs.
    VOBooster Booster;
    void Fields(JsonFields& json) { json("booster", Booster); }
};

struct BuyBoosterResponse : PaymentAnswer<BuyBoosterData> {};

struct BuyAnotherTryData {
    bool RevealLeft = false;
    void Fields(JsonFields& json) { json("reveal_left", RevealLeft); }
};

struct BuyAnotherTryResponse : PaymentAnswer<BuyAnotherTryData> {};

class BoosterPaymentService : public BaseService {
public:
    explicit BoosterPaymentService(IRemoteServices* remoting);
    ~BoosterPaymentService() override;

    TsJsonCall<BuyBoosterResponse(int quality)> buyBooster{*this, "buyBooster"};
    // Takes no slot. The request remembers the tapped one, and the manager reveals it after the
    // payment.
    TsJsonCall<BuyAnotherTryResponse(int boosterId)> buyBoosterTry{*this, "buyBoosterTry"};
};

}  // namespace Verantis::Pavilo
