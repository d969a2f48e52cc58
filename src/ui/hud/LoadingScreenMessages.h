#pragma once

#include <string>

#include "core/MessageBus.h"

namespace Verantis::Core {

// Covers the game. A text key replaces the standard line, a user name that of the player (for a friend's park).
struct ShowLoadingScreenMessage : MessageBase {
    std::string Message = "";
    std::string UserName = "";
};

struct HideLoadingScreenMessage : MessageBase {};

struct ShowLoadingProgressMessage : MessageBase {
    bool ShowLoadingProgress;
};

}  // namespace Verantis::Core
