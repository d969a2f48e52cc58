#pragma once

#include "core/MessageBus.h"

namespace Verantis::Core {

// Another park is shown now: the player's own, or that of a friend.
struct ParkSwitchedMessage : MessageBase {
    bool IsOwn;
};

}  // namespace Verantis::Core
