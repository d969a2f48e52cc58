/*
 * Offers two back end services, one under "Payment" for buying missing parts and one under "trade"
 * for listing and redeeming parts. The calls themselves are members that the header declares.
 */
#include "cards/parts/CardPartService.h"

#include "core/ServiceManager.h"

namespace Verantis::Pavilo {

static const Offer<CardPartPaymentService> offerPayments;

CardPartPaymentService::CardPartPaymentService(IRemoteServices* remoting) : BaseService(remoting, "Payment") {}
CardPartPaymentService::~CardPartPaymentService() = default;

static const Offer<CardPartService> offerCardPartService;

CardPartService::CardPartService(IRemoteServices* remoting) : BaseService(remoting, "trade") {
    // Each call gets its own way to deal with failures, set here so that it holds before the first
    // call.
    AskUntilAnswered(getCardParts);
    OnlyLogFailuresOf(redeemParts);
}
CardPartService::~CardPartService() = default;

}  // namespace Verantis::Pavilo
