#pragma once

#include "core/MessageBus.h"

namespace Verantis::Core {

// Another park is shown now: the player's own, or that of a friend.
class ParkSwitchedMessage : public MessageBase {
public:
    ParkSwitchedMessage(Engine::Object* sender, bool isOwn) : MessageBase(sender), IsOwn(isOwn) {}
    bool IsOwn;
};

}  // namespace Verantis::Core
