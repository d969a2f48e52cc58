#include "cards/CardPayments.h"

#include "cards/CardService.h"
#include "core/ILocalization.h"
#include "core/ServiceLocator.h"

namespace Verantis::Pavilo {

void BuyCardRequest::PerformPurchase() { Send(Service<CardPaymentService>()->buyCard, Card->Id, Amount()); }

void UnlockCardRequest::OnValidatePriceSuccess() {
    const std::string level = std::to_string(SelectedPrice()->MinLevel);
    ShowConfirmationPopup({
        .Title = Loca::Get("purchase_unlock_item_title"),
        .Content = Loca::Get("purchase_unlock_item_content", {{"level", level}, {"item", Card->Translation()}}),
        .Card = Card,
    });
}

void UnlockCardRequest::PerformPurchase() { Send(Service<CardPaymentService>()->unlockCard, Card->Id); }

}  // namespace Verantis::Pavilo
