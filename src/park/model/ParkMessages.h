#pragma once

#include <functional>
#include <map>

#include "core/MessageBus.h"
#include "park/model/JobType.h"

namespace Verantis::Pavilo {

// A park stands with everything in it.
struct ParkMessage : MessageBase {};
// The own park has grown.
struct ParkResizeMessage : MessageBase {};

// Asks for a visit to a friend's park, and for the way back. One of the callbacks follows.
struct SwitchToFriendParkMessage : MessageBase {
    int ParkId;  // The friend's user id.
    std::function<void()> Callback = {};
    std::function<void()> Failed = {};  // The player stays, and has been told.
};
struct SwitchToOwnParkMessage : MessageBase {
    std::function<void()> Callback = {};
};

// A reward for the till at the entrance.
struct ParkMoneyAddedMessage : MessageBase {
    int Amount;
};

// While the player was away.
struct StaffWorkedMessage : MessageBase {
    std::map<JobType, int> Jobs = {};  // How often they have done what.
    int Experience = 0;
    int Coins = 0;
};

// Every three seconds while the own park runs.
struct GameTickMessage : MessageBase {};

}  // namespace Verantis::Pavilo
