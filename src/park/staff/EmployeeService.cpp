/*
 * Offers both staff services and builds each on its own backend service name.
 */
#include "park/staff/EmployeeService.h"

#include <algorithm>

#include "core/ServiceManager.h"

namespace Verantis::Pavilo {

static const Offer<EmployeeService> offerService;
static const Offer<EmployeePaymentService> offerPayments;

// Creating this service already hands both list calls to AskUntilAnswered, while the payment
// service's constructor makes no call of its own.
EmployeeService::EmployeeService(IRemoteServices* remoting) : BaseService(remoting, "employees") {
    AskUntilAnswered(getEmployees, getEmployeeSlots);
}
EmployeeService::~EmployeeService() = default;
EmployeePaymentService::EmployeePaymentService(IRemoteServices* remoting) : BaseService(remoting, "Payment") {}
EmployeePaymentService::~EmployeePaymentService() = default;

}  // namespace Verantis::Pavilo
