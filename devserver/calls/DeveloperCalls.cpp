#include <iostream>

#include "devserver/Calls.h"

namespace DevServer {

// Notes of developers: they stand in the server's log.
static const Answers known([](Calls& calls) {
    calls.Add("Time", "track", [](Request& request, const std::string& identifier, const std::string& content) {
        std::cerr << "devserver: player " + std::to_string(request.Player()) + " notes " + identifier + ": " + content +
                         "\n";
        return "noted";
    });
});

}  // namespace DevServer
