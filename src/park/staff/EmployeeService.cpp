#include "park/staff/EmployeeService.h"

#include <algorithm>

#include "core/ILocalization.h"
#include "core/ServiceManager.h"
#include "core/StringUtils.h"
#include "park/staff/EmployeeManager.h"

namespace Verantis::Pavilo {

static const Offer<EmployeeService> offerService;
static const Offer<EmployeePaymentService> offerPayments;

// --- Records

static void PriceFields(VOPrice& price, JsonFields& json) {
    json("price_id", price.Id)("price", price.Price)("currency", price.Kind)("level", price.MinLevel);
    json("normalized", price.SellPrice);
}

void VOEmployee::Fields(JsonFields& json) {
    json("id", Id)("name", Name)("type", Type)("quality", Quality)("duration", Duration);
    PriceFields(Price, json);
}

std::string VOEmployee::Translation() const { return Loca::Get("employee_" + Name); }
std::string VOEmployee::DurationText() const {
    return Loca::Get("employee_duration_days", {{"days", StringUtils::FormatNumber(static_cast<int64_t>(Duration))}});
}

void VOEmployeeSlot::Fields(JsonFields& json) {
    json("id", Id)("locked", Locked)("employee_id", EmployeeId);
    json("employee_delta_expires", Expires, DeltaTime::Read);
    PriceFields(Price, json);
}

void VOEmployeeSlot::Update(const VOEmployeeSlot& newer) {
    Locked = newer.Locked;
    EmployeeId = newer.EmployeeId;
    Employee = newer.Employee;
    Expires = newer.Expires;
}

// --- Calls and purchases

EmployeeService::EmployeeService(IRemoteServices* remoting) : BaseService(remoting, "employees") {}
EmployeeService::~EmployeeService() = default;
EmployeePaymentService::EmployeePaymentService(IRemoteServices* remoting) : BaseService(remoting, "Payment") {}
EmployeePaymentService::~EmployeePaymentService() = default;

void BuyEmployeeRequest::PerformPurchase() {
    Send(Service<EmployeePaymentService>()->buyEmployee, slotId, employee->Id);
}

void BuyEmployeeRequest::OnPerformPurchaseSuccess(const BuyEmployeeResponse&) {
    if (!employee->IsForFree) return;
    if (const CardPointer card = EmployeeCardInfo::FindCardFor(*employee)) card->SetCount(card->Count() - 1);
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
