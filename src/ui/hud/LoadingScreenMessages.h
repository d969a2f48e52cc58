#pragma once

#include <string>

#include "core/MessageBus.h"

namespace Verantis::Core {

// Covers the game. A text key replaces the standard line, a user name that of the player (for a friend's park).
struct ShowLoadingScreenMessage : MessageBase {
    std::string Message;
    std::string UserName;
};

struct HideLoadingScreenMessage : MessageBase {};

struct ShowLoadingProgressMessage : MessageBase {
    bool ShowLoadingProgress;
};

// Clouds over the park, closed at once or drawn together. They part at the next message, with the end of a loading
// screen, or when another park stands.
struct ShowCloudLoadingScreenMessage : MessageBase {
    bool AnimateClosing;
};
struct HideCloudLoadingScreenMessage : MessageBase {};
struct CloudsClosedMessage : MessageBase {};  // Nothing is seen of the park any more.

}  // namespace Verantis::Core
