#pragma once

#include <string>

#include "core/Namespace.h"

namespace Verantis::Core {

// What the client learned while it started, for everybody.
struct Launch {
    inline static std::string CdnUrl;         // Of the content; addresses of pictures begin with it.
    inline static std::string StorePage;      // Of the game, where players update and rate it.
    inline static std::string PaymentUrl;     // Of the payment server,
    inline static std::string PaymentSecret;  // which knows clients of the house by it.
    inline static std::string SignatureSalt;  // Proves to the back end what clients of the house report.
    inline static std::string GuestPassword;  // Of those who play the tutorial anew.
    inline static bool DebugAccess = false;   // The account belongs to a developer.
    inline static bool ShowsLog = false;      // Over the game, as the configuration wants it.
};

}  // namespace Verantis::Core
