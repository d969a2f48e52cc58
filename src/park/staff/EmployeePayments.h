/*
 * Requests for the two purchases around staff, an employee for a slot and a slot itself. Both keep
 * what they need from construction on and send it when the purchase is performed.
 */
#pragma once

#include "park/staff/EmployeeRecords.h"
#include "park/staff/EmployeeService.h"
#include "store/PaymentRequest.h"

namespace Verantis::Pavilo {

// Hires somebody into a slot. It doesn't ask: the player has just chosen.
class BuyEmployeeRequest : public BasePaymentRequest<BuyEmployeeResponse> {
public:
    BuyEmployeeRequest(int slotId, const EmployeePointer& employee)
        : BasePaymentRequest({employee->IsForFree ? VOPrice() : employee->Price}),
          slotId(slotId),
          employee(employee),
          takesCard(employee->IsForFree) {}

protected:
    void PerformPurchase() override;
    void OnPurchasePerformed() override;

private:
    const int slotId;
    const EmployeePointer employee;
    // Fixed together with the price, because EmployeeChoice::Show writes IsForFree anew on the
    // shared employee and the two must not disagree.
    const bool takesCard;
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
