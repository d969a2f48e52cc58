#pragma once

#include "cards/Card.h"
#include "park/staff/EmployeeRecords.h"

namespace Verantis::Pavilo {

// A card that hires somebody for nothing.
class EmployeeCardInfo : public SpecialCard {
public:
    explicit EmployeeCardInfo(int employeeId) : EmployeeId(employeeId) {}
    void UseSpecialCard(Object* sender) override;
    void Fields(JsonFields& json) override { json("employee_id", EmployeeId); }
    static CardPointer FindCardFor(const VOEmployee& employee);  // That the player has; or null.

    int EmployeeId;
};

}  // namespace Verantis::Pavilo
