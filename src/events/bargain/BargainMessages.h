#pragma once

#include "core/MessageBus.h"

namespace Verantis::Pavilo {

// There is another bargain, or none any more.
struct BargainChangedMessage : MessageBase {};

}  // namespace Verantis::Pavilo
