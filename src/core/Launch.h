#pragma once

#include <string>

#include "core/Namespace.h"

namespace Verantis::Core {

// What the client learned while it started, for everybody.
struct Launch {
    inline static std::string CdnUrl;        // Of the content; addresses of pictures begin with it.
    inline static bool DebugAccess = false;  // The account belongs to a developer.
    inline static bool ShowsLog = false;     // Over the game.
};

}  // namespace Verantis::Core
