#pragma once

#include "core/MessageBus.h"

namespace Verantis::Pavilo {

// There are other special offers, or none.
struct PrimeOffersChangedMessage : MessageBase {};

}  // namespace Verantis::Pavilo
