/*
 * Sets up the two bargain calls: failures of the recurring query are only logged, while buying is
 * marked as a payment.
 */
#include "events/bargain/BargainService.h"

#include "core/ServiceManager.h"

namespace Verantis::Pavilo {

static const Offer<BargainService> offerBargainService;

BargainService::BargainService(IRemoteServices* remoting) : BaseService(remoting, "bargain") {
    OnlyLogFailuresOf(getCurrentBargain);
    buyBargain.IsPayment = true;
}
BargainService::~BargainService() = default;

}  // namespace Verantis::Pavilo
