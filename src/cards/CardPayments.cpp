#include "cards/CardPayments.h"

#include "core/ILocalization.h"
#include "core/ServiceManager.h"

namespace Verantis::Pavilo {

static const Offer<CardPaymentService> offer;

CardPaymentService::CardPaymentService(IRemoteServices* remoting) : BaseService(remoting, "Payment") {}
CardPaymentService::~CardPaymentService() = default;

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
