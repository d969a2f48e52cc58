#pragma once

#include "core/MessageBus.h"

namespace Verantis::Pavilo {

// There are other shop days or none, or the player has spent diamonds.
struct BlackFridayChangedMessage : MessageBase {};

}  // namespace Verantis::Pavilo
