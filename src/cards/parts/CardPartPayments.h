#pragma once

#include "cards/Card.h"
#include "store/PaymentRequest.h"

namespace Verantis::Pavilo {

struct CompleteCardPartsData {
    std::optional<int> NewCount;
    void Fields(JsonFields& json) { json("new_count", NewCount); }
};
struct CompleteCardPartsResponse : PaymentAnswer<CompleteCardPartsData> {};

class CardPartPaymentService : public BaseService {
public:
    explicit CardPartPaymentService(IRemoteServices* remoting);
    ~CardPartPaymentService() override;

    TsJsonCall<CompleteCardPartsResponse(int cardId)> completeCardParts{*this, "completeCardParts"};
};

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
