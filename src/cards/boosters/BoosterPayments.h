#pragma once

#include "cards/boosters/BoosterRecords.h"
#include "cards/boosters/BoosterService.h"
#include "store/PaymentRequest.h"

namespace Verantis::Pavilo {

const char* BoosterIcon(BoosterQuality quality);

// What the player gets for the price of one booster: in some hours more of them, or a better one.
struct BoosterBargain {
    int Count = 1;
    BoosterQuality Quality = BoosterQuality::Bronze;
    static BoosterBargain Of(BoosterQuality bought);  // At this moment.
};

class BuyBoosterRequest : public BasePaymentRequest<BuyBoosterResponse> {
public:
    explicit BuyBoosterRequest(const VOBoosterPrice& price)
        : BasePaymentRequest({price}), quality(price.Quality), promised(BoosterBargain::Of(quality)) {}

protected:
    void OnValidatePriceSuccess() override;
    void OnPopupConfirmation() override;
    void PerformPurchase() override;

private:
    const BoosterQuality quality;
    const BoosterBargain promised;
};

// Turns over one more card.
class BuyAnotherTryRequest : public BasePaymentRequest<BuyAnotherTryResponse> {
public:
    static constexpr int NoSlot = -1;
    BuyAnotherTryRequest(int boosterId, const VOPrice& price, int slotId)
        : BasePaymentRequest({price}), BoosterId(boosterId), SlotId(slotId) {}
    const int BoosterId;
    const int SlotId;  // That the player has tapped.

protected:
    void OnValidatePriceSuccess() override;
    void PerformPurchase() override;
};

}  // namespace Verantis::Pavilo
