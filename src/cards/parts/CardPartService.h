/*
 * Declares the typed back end calls about parts of cards and the answers that they fill. Each call
 * is a member that ties a signature to the name of a remote method. Buying has a service of its
 * own, because its answer is a payment answer rather than plain data.
 */
#pragma once

#include "backend/JsonCall.h"
#include "cards/Card.h"
#include "cards/CardRecords.h"
#include "store/PaymentRequest.h"

namespace Verantis::Pavilo {

struct RedeemPartsResponse {
    bool Success = false;
    CardPointer NewCard;  // With what the player has of it now.
    int PartCardId = 0;
    // Stays none unless the answer fills it, so that a count left out can be told from a count of
    // zero.
    std::optional<int> NewPartCount;
    void Fields(JsonFields& json) {
        json("success", Success)("new_card", NewCard)("part_card_id", PartCardId)("new_part_count", NewPartCount);
    }
};

// The calls about parts of cards. Buying them is a payment: see CardPartPayments.h.
class CardPartService : public BaseService {
public:
    explicit CardPartService(IRemoteServices* remoting);
    ~CardPartService() override;

    TsJsonCall<std::vector<UserHasCardData>()> getCardParts{*this, "getCardParts"};
    TsJsonCall<RedeemPartsResponse(int cardId)> redeemParts{*this, "redeemParts"};
};

struct CompleteCardPartsData {
    std::optional<int> NewCount;
    void Fields(JsonFields& json) { json("new_count", NewCount); }
};

// Adds nothing to its base, but gives the answer a type by which listeners can pick the messages
// about this purchase.
struct CompleteCardPartsResponse : PaymentAnswer<CompleteCardPartsData> {};

class CardPartPaymentService : public BaseService {
public:
    explicit CardPartPaymentService(IRemoteServices* remoting);
    ~CardPartPaymentService() override;

    TsJsonCall<CompleteCardPartsResponse(int cardId)> completeCardParts{*this, "completeCardParts"};
};

}  // namespace Verantis::Pavilo
