#pragma once

#include <functional>

#include "core/MessageBus.h"

namespace Verantis::Pavilo {

// A park stands with everything in it.
class ParkMessage : public Core::MessageBase {
public:
    using MessageBase::MessageBase;
};
// The own park has grown.
class ParkResizeMessage : public Core::MessageBase {
public:
    using MessageBase::MessageBase;
};

// Asks for a visit to a friend's park, and for the way back. A request during another switch is dropped.
class SwitchToFriendParkMessage : public Core::MessageBase {
public:
    SwitchToFriendParkMessage(Engine::Object* sender, int parkId, std::function<void()> callback = {})
        : MessageBase(sender), ParkId(parkId), Callback(std::move(callback)) {}
    int ParkId;  // The friend's user id.
    std::function<void()> Callback;
};
class SwitchToOwnParkMessage : public Core::MessageBase {
public:
    explicit SwitchToOwnParkMessage(Engine::Object* sender, std::function<void()> callback = {})
        : MessageBase(sender), Callback(std::move(callback)) {}
    std::function<void()> Callback;
};

// Every three seconds while the own park runs.
class GameTickMessage : public Core::MessageBase {
public:
    using MessageBase::MessageBase;
};

}  // namespace Verantis::Pavilo
