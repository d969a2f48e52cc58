#pragma once

#include "core/MessageBus.h"

namespace Verantis::Core {

// The back end has simulated the park once more: every minute while the player's own park is open, and at once when the
// client comes back to the foreground.
class SimTickMessage : public MessageBase {
public:
    using MessageBase::MessageBase;
};

}  // namespace Verantis::Core
