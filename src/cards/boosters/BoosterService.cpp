#include "cards/boosters/BoosterService.h"

#include "core/ServiceManager.h"

namespace Verantis::Pavilo {

static const Offer<BoosterPaymentService> offerPayments;

BoosterPaymentService::BoosterPaymentService(IRemoteServices* remoting) : BaseService(remoting, "Payment") {}
BoosterPaymentService::~BoosterPaymentService() = default;

static const Offer<BoosterService> offerBoosterService;

// Without an answer the game goes on, and the next look at the boosters asks again.
BoosterService::BoosterService(IRemoteServices* remoting) : BaseService(remoting, "Booster") {
    AskUntilAnswered(getBoosterCount);
    OnlyLogFailuresOf(getOpenBooster, revealCard, openBooster, revealRandomBoosterCards, redeemCards);
}
BoosterService::~BoosterService() = default;

}  // namespace Verantis::Pavilo
