#pragma once

#include "core/MessageBus.h"

namespace Verantis::Pavilo {

// Real money has bought diamonds.
struct PremiumPaymentSucceededMessage : MessageBase {};

// A payment event has begun or ended.
struct StoreOfferMessage : MessageBase {
    bool IsSpecial;
};

}  // namespace Verantis::Pavilo
