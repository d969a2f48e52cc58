#pragma once

#include <string>
#include <vector>

#include "park/objects/BuildingDataProvider.h"
#include "store/PaymentService.h"

// Purchases that belong to no feature of their own.
namespace Verantis::Pavilo {

// Diamonds for coins, at the rate that the bank shows. It doesn't ask: the player has just typed the amount.
class ExchangeMoneyRequest : public BasePaymentRequest<ExchangeMoneyResponse> {
public:
    ExchangeMoneyRequest(const VOPrice& rate, int64_t amount) : BasePaymentRequest({rate}, amount) {}

protected:
    void PerformPurchase() override;
};

// Enlarges the player's own park at one edge: "nw", "ne" or "se". The player chooses one of the prices.
class ExpandBuildingZoneRequest : public BasePaymentRequest<ExpandBuildingZoneResponse> {
public:
    ExpandBuildingZoneRequest(std::vector<VOPrice> prices, std::string direction)
        : BasePaymentRequest(std::move(prices)), direction(std::move(direction)) {}

protected:
    void ValidatePrice() override;
    void PerformPurchase() override;
    void OnPerformPurchaseSuccess(const ExpandBuildingZoneResponse& response) override;

private:
    const std::string direction;
};

// Fills up the water, the food or the toys in an enclosure.
class RechargeEnclosureObjectRequest : public BasePaymentRequest<RechargeEnclosureObjectResponse> {
public:
    using Provider = KindDataProvider<VOEnclosureObjectTemplate, VOEnclosureObject>;
    RechargeEnclosureObjectRequest(Provider& object, const VOPrice& price, int charges)
        : BasePaymentRequest({price}), object(&object), charges(charges), factor(Factor()) {}

protected:
    void OnValidatePriceSuccess() override;
    void OnPopupConfirmation() override;
    void PerformPurchase() override;
    void OnPerformPurchaseSuccess(const RechargeEnclosureObjectResponse& response) override;

private:
    const Ref<Provider> object;
    static int Factor();  // In some hours it brings more.

    const int charges;  // That it usually brings.
    const int factor;   // As the question says.
};

// Ends the construction of a building at once.
class FinishBuildingRequest : public BasePaymentRequest<FinishBuildingResponse> {
public:
    FinishBuildingRequest(BuildingDataProvider& building, const VOPrice& price)
        : BasePaymentRequest({price}), building(&building) {}

protected:
    void OnValidatePriceSuccess() override;
    void PerformPurchase() override;
    void OnPerformPurchaseSuccess(const FinishBuildingResponse& response) override;

private:
    const Ref<BuildingDataProvider> building;
};

}  // namespace Verantis::Pavilo
