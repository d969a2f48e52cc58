/*
 * Answers the question for unread messages with a fixed zero.
 */
#include "devserver/Calls.h"

namespace DevServer {

static const Answers known([](Calls& calls) {
    calls.Add("friends", "getUnreadMessageCount", [](Request&) { return 0; });
});

}  // namespace DevServer
