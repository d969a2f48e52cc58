#include "park/staff/EmployeePayments.h"

#include "cards/CardMessages.h"
#include "core/ILocalization.h"
#include "core/ServiceLocator.h"
#include "park/staff/EmployeeCardInfo.h"
#include "park/staff/EmployeeService.h"

namespace Verantis::Pavilo {

void BuyEmployeeRequest::PerformPurchase() {
    Send(Service<EmployeePaymentService>()->buyEmployee, slotId, employee->Id);
}

void BuyEmployeeRequest::OnPerformPurchaseSuccess(const BuyEmployeeResponse&) {
    if (!employee->IsForFree) return;
    if (const CardPointer card = EmployeeCardInfo::FindCardFor(*employee)) card->SetCount(card->Count() - 1);
    Bus->Publish(UserCardsUpdateRequired(this));  // The last library may have known.
}

void BuyEmployeeSlotRequest::OnValidatePriceSuccess() {
    ShowConfirmationPopup({
        .Title = Loca::Get("purchase_employee_slot_title"),
        .Content = Loca::Get("purchase_employee_slot_text"),
        .Icon = "workers_group_n",
    });
}

void BuyEmployeeSlotRequest::PerformPurchase() { Send(Service<EmployeePaymentService>()->buyEmployeeSlot, slotId); }

}  // namespace Verantis::Pavilo
