#include "park/staff/EmployeePayments.h"

#include "cards/CardMessages.h"
#include "core/ILocalization.h"
#include "core/ServiceLocator.h"
#include "park/staff/EmployeeCardInfo.h"
#include "park/staff/EmployeeService.h"

namespace Verantis::Pavilo {

// The card is gone at once: whoever hires somebody else before the answer would pay for what reads "Free".
void BuyEmployeeRequest::PerformPurchase() {
    const CardPointer card = takesCard ? EmployeeCardInfo::FindCardFor(*employee) : nullptr;
    if (card) card->SetCount(card->Count() - 1);
    Send(Service<EmployeePaymentService>()->buyEmployee, slotId, employee->Id);
}

// It may have been refused.
void BuyEmployeeRequest::OnPurchasePerformed() {
    if (takesCard) Bus->Publish(UserCardsUpdateRequired(this));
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
