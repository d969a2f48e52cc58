#pragma once

#include "tasks/mini/MiniTaskRecords.h"

namespace Verantis::Pavilo {

struct UpdateMiniTaskMessage : MessageBase {  // It may have got somewhere.
    UserMiniTaskPointer Task;
};

struct MiniTaskDoneMessage : MessageBase {
    UserMiniTaskPointer Task;
};

struct MiniTasksReceivedMessage : MessageBase {};

}  // namespace Verantis::Pavilo
