#pragma once

#include <string>

#include "core/MessageBus.h"

namespace Verantis::Pavilo {

// What the player has of parts is known anew.
struct CardPartsRetrievedMessage : MessageBase {};
// Parts were neither redeemed nor bought.
struct CardPartPurchaseFailedMessage : MessageBase {};
// The back end is asked to redeem or to complete a card, or has answered.
struct ToggleWaitingForResponseMessage : MessageBase {
    static constexpr const char* Redeem = "redeem";
    static constexpr const char* Complete = "complete";
    bool ShowElements;
    std::string ElementType = {};
};

}  // namespace Verantis::Pavilo
