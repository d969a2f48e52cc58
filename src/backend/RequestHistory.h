#pragma once

#include <deque>
#include <string>

#include "core/Namespace.h"

namespace Verantis::Core {

// The latest exchanges with the back end, for the debug panel and for error reports. Secrets never get here. Players
// without that panel keep only the last answer.
class RequestHistory {
public:
    struct Exchange {
        int id = 0;
        std::string request;
        std::string response;
        double sentAt = 0;
        double answeredAt = 0;  // Seconds since the start of the client; 0: not yet.
    };
    static constexpr size_t Limit = 200;
    static constexpr size_t LongestRequest = 1000;

    static void AddRequest(int id, std::string request);
    static void AddResponse(int id, std::string response);
    static const std::deque<Exchange>& Exchanges();
    static std::string LastRequest();
    static std::string LastResponse();
    static void Clear();

    // The last answer came late: a later request was answered before, which may have known better what the player has.
    static bool LastAnswerIsLate();
};

}  // namespace Verantis::Core
