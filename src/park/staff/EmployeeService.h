/*
 * Declares the backend calls for staff: one service reads offers and slots, the other buys. Both
 * kinds of purchase answer with a slot record.
 */
#pragma once

#include <vector>

#include "backend/JsonCall.h"
#include "park/staff/EmployeeRecords.h"
#include "store/PaymentRequest.h"

namespace Verantis::Pavilo {

class EmployeeService : public BaseService {
public:
    explicit EmployeeService(IRemoteServices* remoting);
    ~EmployeeService() override;
    // The calls are members, so they are built before the constructor's body passes them on.
    TsJsonCall<std::vector<EmployeePointer>()> getEmployees{*this, "getEmployees"};
    TsJsonCall<std::vector<EmployeeSlotPointer>()> getEmployeeSlots{*this, "getEmployeeSlots"};
};

// The place as it is now.
struct BuyEmployeeResponse : PaymentAnswer<VOEmployeeSlot> {};
struct BuyEmployeeSlotResponse : PaymentAnswer<VOEmployeeSlot> {};

class EmployeePaymentService : public BaseService {
public:
    explicit EmployeePaymentService(IRemoteServices* remoting);
    ~EmployeePaymentService() override;
    // Takes the place first, then the offer; both are plain ints, so the compiler won't notice a
    // swap.
    TsJsonCall<BuyEmployeeResponse(int slotId, int employeeId)> buyEmployee{*this, "buyEmployee"};
    TsJsonCall<BuyEmployeeSlotResponse(int slotId)> buyEmployeeSlot{*this, "buyEmployeeSlot"};
};

}  // namespace Verantis::Pavilo
