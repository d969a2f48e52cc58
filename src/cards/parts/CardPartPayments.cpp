/*
 * Buys the missing parts of one card: it announces the waiting, sends the card's id, and writes
 * the count from the answer into the current catalogue's card.
 */
#include "cards/parts/CardPartPayments.h"

#include "cards/CardMessages.h"
#include "cards/parts/CardPartMessages.h"
#include "cards/parts/CardPartService.h"
#include "cards/parts/ICardPartManager.h"
#include "core/ServiceLocator.h"

namespace Verantis::Pavilo {

void CompleteCardPartsRequest::PerformPurchase() {
    Bus->Publish(ToggleWaitingForResponseMessage(this, true, ToggleWaitingForResponseMessage::Complete));
    Send(Service<CardPartPaymentService>()->completeCardParts, Card->Id);
}

void CompleteCardPartsRequest::OnPerformPurchaseSuccess(const CompleteCardPartsResponse& response) {
    const CardPointer part = Service<ICardPartManager>()->GetCard(Card->Id);  // There may be a new catalogue.
    // Without that card or a count there is nothing to write, so the holdings are requested anew.
    if (!part || !response.Data.NewCount) return Bus->Publish(UserCardsUpdateRequired(this));
    // Replaces the count rather than adding to it.
    part->SetCount(*response.Data.NewCount);
}

void CompleteCardPartsRequest::OnPurchasePerformed() { Bus->Publish(ToggleWaitingForResponseMessage(this, false)); }

void CompleteCardPartsRequest::OnFail(PaymentFailure failure, const std::string& detail) {
    // Tells the listeners about the parts before the base class deals with the failure.
    Bus->Publish(CardPartPurchaseFailedMessage(this));
    BasePaymentRequest::OnFail(failure, detail);
}

}  // namespace Verantis::Pavilo
