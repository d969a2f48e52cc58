#pragma once

#include "cards/Card.h"
#include "cards/parts/CardPartService.h"
#include "store/PaymentRequest.h"

namespace Verantis::Pavilo {

// Buys the missing parts of a card at once: whoever offers them has asked.
class CompleteCardPartsRequest : public BasePaymentRequest<CompleteCardPartsResponse> {
public:
    CompleteCardPartsRequest(CardPointer card, const VOPrice& price)
        : BasePaymentRequest({price}), Card(std::move(card)) {}
    const CardPointer Card;  // The part.

protected:
    void PerformPurchase() override;
    void OnPerformPurchaseSuccess(const CompleteCardPartsResponse& response) override;
    void OnPurchasePerformed() override;
    void OnFail(PaymentFailure failure, const std::string& detail) override;
};

}  // namespace Verantis::Pavilo
