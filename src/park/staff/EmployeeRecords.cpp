/*
 * Maps the staff records to their JSON keys and derives an offer's texts and sprite name. Both
 * records pass their price through PriceFields, so the price keys lie flat among the record's own
 * keys.
 */
#include "park/staff/EmployeeRecords.h"

#include "core/ILocalization.h"

namespace Verantis::Pavilo {

static void PriceFields(VOPrice& price, JsonFields& json) {
    json("price_id", price.Id)("price", price.Price)("currency", price.Kind)("level", price.MinLevel);
    json("normalized", price.SellPrice);
}

void VOEmployee::Fields(JsonFields& json) {
    json("id", Id)("name", Name)("type", Type)("quality", Quality)("duration", Duration);
    PriceFields(Price, json);
}

// The name is part of the key: "care_expert" looks up "employee_care_expert".
std::string VOEmployee::Translation() const { return Loca::Get("employee_" + Name); }
std::string VOEmployee::DurationText() const {
    return Loca::Get("employee_duration_days", {{"days", static_cast<int64_t>(Duration)}});
}
std::string VOEmployee::SpriteName() const { return "worker_" + std::string(EnumName(Type)); }

void VOEmployeeSlot::Fields(JsonFields& json) {
    json("id", Id)("locked", Locked)("employee_id", EmployeeId);
    json("employee_delta_expires", Expires, DeltaTime::Read);
    PriceFields(Price, json);
}

// Copies what can change about a place. Id is left alone too, so the caller has to pass the same
// slot's newer state.
void VOEmployeeSlot::Update(const VOEmployeeSlot& newer) {
    Locked = newer.Locked;
    EmployeeId = newer.EmployeeId;
    Employee = newer.Employee;
    Expires = newer.Expires;
}

}  // namespace Verantis::Pavilo
