#pragma once

#include "cards/Card.h"
#include "park/staff/EmployeeRecords.h"

namespace Verantis::Pavilo {

// A card that hires somebody for nothing.
class EmployeeCardInfo : public SpecialCard {
public:
    explicit EmployeeCardInfo(int employeeId) : EmployeeId(employeeId) {}
    void UseSpecialCard(Object* sender) override;
    static CardPointer FindCardFor(const VOEmployee& employee);  // That the player has; or null.

    const int EmployeeId;
};

}  // namespace Verantis::Pavilo
