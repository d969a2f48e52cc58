#pragma once

#include "core/MessageBus.h"
#include "park/staff/EmployeeRecords.h"

namespace Verantis::Pavilo {

// Somebody has been hired or has left, or the slot was unlocked.
struct EmployeeSlotChanged : MessageBase {
    EmployeeSlotPointer ChangedSlot;
};

}  // namespace Verantis::Pavilo
