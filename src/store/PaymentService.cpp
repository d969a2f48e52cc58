#include "store/PaymentService.h"

#include "core/ServiceManager.h"

namespace Verantis::Pavilo {

static const Offer<PaymentService> offerPaymentService;

void GetPaymentEventResponse::Fields(JsonFields& json) {
    PaymentResponse::Fields(json);
    json("name_clean", Name)("start", Start)("duration", Remaining);
}

PaymentService::PaymentService(IRemoteServices* remoting) : BaseService(remoting, "Payment") {
    // The payment manager asks again for the prices, and the game goes on without the advert.
    OnlyLogFailuresOf(getBuyOptions, getPaymentEvent);
}
PaymentService::~PaymentService() = default;

}  // namespace Verantis::Pavilo
