#pragma once

#include "ui/windows/Navigate.h"

namespace Verantis::Pavilo {

// What the window of the staff opens with.
class EmployeeWindowAction : public BaseWindowAction {
public:
    explicit EmployeeWindowAction(int employeeId) : EmployeeId(employeeId) {}
    const int EmployeeId;  // Whom the player wants to hire.
};

}  // namespace Verantis::Pavilo
