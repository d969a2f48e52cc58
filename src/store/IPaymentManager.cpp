/*
 * Keeps a purchase from being sent twice: Execute ignores a new request while the last one is
 * still under way.
 */
#include "store/IPaymentManager.h"

#include "core/ServiceLocator.h"
#include "store/PaymentRequest.h"

namespace Verantis::Pavilo {

bool SinglePurchase::IsUnderWay() const { return request && request->IsUnderWay(); }

void SinglePurchase::Execute(const std::shared_ptr<IPaymentRequest>& next) {
    if (IsUnderWay()) return;
    request = next;
    Service<IPaymentManager>()->ExecuteRequest(request);
}

}  // namespace Verantis::Pavilo
