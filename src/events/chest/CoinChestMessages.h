#pragma once

#include "core/MessageBus.h"

namespace Verantis::Pavilo {

// It has come, or is gone.
struct CoinChestChangedMessage : MessageBase {};

}  // namespace Verantis::Pavilo
