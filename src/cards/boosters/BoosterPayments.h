#pragma once

#include "cards/boosters/BoosterRecords.h"
#include "cards/boosters/BoosterService.h"
#include "store/PaymentRequest.h"

namespace Verantis::Pavilo {

class BuyBoosterRequest : public BasePaymentRequest<BuyBoosterResponse> {
public:
    BuyBoosterRequest(const VOBoosterPrice& price, std::string icon)
        : BasePaymentRequest({price}), quality(price.Quality), icon(std::move(icon)) {}

protected:
    void OnValidatePriceSuccess() override;
    void PerformPurchase() override;

private:
    const BoosterQuality quality;
    const std::string icon;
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
