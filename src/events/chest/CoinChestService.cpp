/*
 * Sets how the calls of the chest behave: failures of the question are only logged, and the
 * purchase counts as a payment.
 */
#include "events/chest/CoinChestService.h"

#include "core/ServiceManager.h"

namespace Verantis::Pavilo {

static const Offer<CoinChestService> offerCoinChestService;

CoinChestService::CoinChestService(IRemoteServices* remoting) : BaseService(remoting, "CoinChest") {
    OnlyLogFailuresOf(getCoinChest);
    buyCoinChest.IsPayment = true;
}
CoinChestService::~CoinChestService() = default;

}  // namespace Verantis::Pavilo
