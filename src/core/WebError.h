#pragma once

#include <string>
#include <vector>

#include "core/Namespace.h"

namespace Verantis::Core {

// What every error callback of the client gets.
struct WebError {
    static constexpr int LastOrdinaryCode = 28000;  // Above: the back end is closed for maintenance.

    std::string message = {};
    int code = 0;                        // The server's; 0 when the error arose elsewhere.
    std::vector<std::string> data = {};  // The server's, as texts.
    bool fromServer = false;             // It answered, and the message is its own: the connection is not to blame.

    // The player is logged in elsewhere, no longer, or banned, or the back end is closed: nothing is kept any more.
    bool EndsSession() const { return code == -1 || code == -2 || code == -7 || code > LastOrdinaryCode; }
};

}  // namespace Verantis::Core
