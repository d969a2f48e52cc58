#pragma once

#include "core/MessageBus.h"
#include "core/Namespace.h"

namespace Verantis::Pavilo {

// A mini event has begun or ended, or the list of them is new: whoever shows what one says shows it again.
struct MiniEventsChangedMessage : MessageBase {};

}  // namespace Verantis::Pavilo
