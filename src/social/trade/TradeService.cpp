/*
 * Registers the two services behind the trade calls, under the remote names "trade" and "Payment",
 * and sets how some calls deal with failures.
 */
#include "social/trade/TradeService.h"

#include "core/ServiceManager.h"

namespace Verantis::Pavilo {

static const Offer<TradeService> offerTradeService;

TradeService::TradeService(IRemoteServices* remoting) : BaseService(remoting, "trade") {
    // The call members are built before this body runs, so they can be handed over here.
    AskUntilAnswered(getTradeSlots);
    OnlyLogFailuresOf(cancelOffer, getOffers, getInsertPrice, declineOffer);
}
TradeService::~TradeService() = default;

static const Offer<TradePaymentService> offerPayments;

TradePaymentService::TradePaymentService(IRemoteServices* remoting) : BaseService(remoting, "Payment") {}
TradePaymentService::~TradePaymentService() = default;

}  // namespace Verantis::Pavilo
