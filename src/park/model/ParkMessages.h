#pragma once

#include <functional>

#include "core/MessageBus.h"

namespace Verantis::Pavilo {

// A park stands with everything in it.
struct ParkMessage : MessageBase {};
// The own park has grown.
struct ParkResizeMessage : MessageBase {};

// Asks for a visit to a friend's park, and for the way back. A request during another switch is dropped.
struct SwitchToFriendParkMessage : MessageBase {
    int ParkId;  // The friend's user id.
    std::function<void()> Callback = {};
};
struct SwitchToOwnParkMessage : MessageBase {
    std::function<void()> Callback = {};
};

// A reward for the till at the entrance.
struct ParkMoneyAddedMessage : MessageBase {
    int Amount;
};

// Every three seconds while the own park runs.
struct GameTickMessage : MessageBase {};

}  // namespace Verantis::Pavilo
