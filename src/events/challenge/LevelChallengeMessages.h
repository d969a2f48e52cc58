#pragma once

#include "core/MessageBus.h"
#include "core/Namespace.h"

namespace Verantis::Pavilo {

// There is another challenge, or none.
struct LevelChallengeChangedMessage : MessageBase {};

}  // namespace Verantis::Pavilo
