#pragma once

#include "core/MessageBus.h"

namespace Verantis::Core {

// The game goes to the background, or comes back.
struct GamePausedMessage : MessageBase {};
struct GameResumedMessage : MessageBase {};

}  // namespace Verantis::Core
