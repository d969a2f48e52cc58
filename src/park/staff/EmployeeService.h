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
    TsJsonCall<BuyEmployeeResponse(int slotId, int employeeId)> buyEmployee{*this, "buyEmployee"};
    TsJsonCall<BuyEmployeeSlotResponse(int slotId)> buyEmployeeSlot{*this, "buyEmployeeSlot"};
};

// Hires somebody into a slot. It doesn't ask: the player has just chosen.
class BuyEmployeeRequest : public BasePaymentRequest<BuyEmployeeResponse> {
public:
    BuyEmployeeRequest(int slotId, const EmployeePointer& employee)
        : BasePaymentRequest({employee->IsForFree ? VOPrice() : employee->Price}), slotId(slotId), employee(employee) {}

protected:
    void PerformPurchase() override;
    void OnPerformPurchaseSuccess(const BuyEmployeeResponse& response) override;

private:
    const int slotId;
    const EmployeePointer employee;
};

class BuyEmployeeSlotRequest : public BasePaymentRequest<BuyEmployeeSlotResponse> {
public:
    explicit BuyEmployeeSlotRequest(const VOEmployeeSlot& slot) : BasePaymentRequest({slot.Price}), slotId(slot.Id) {}

protected:
    void OnValidatePriceSuccess() override;
    void PerformPurchase() override;

private:
    const int slotId;
};

}  // namespace Verantis::Pavilo
