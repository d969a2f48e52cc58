#pragma once

#include "core/MessageBus.h"

namespace Verantis::Core {

// The back end has simulated the park once more: every minute while the player's own park is open, and at once when the
// client comes back to the foreground.
struct SimTickMessage : MessageBase {};

}  // namespace Verantis::Core
