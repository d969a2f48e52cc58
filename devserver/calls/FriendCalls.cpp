#include "devserver/Calls.h"
#include "devserver/calls/AllCalls.h"

namespace DevServer {

void RegisterFriendCalls(Calls& calls) {
    calls.Add("friends", "getUnreadMessageCount", [](Request&) { return 0; });
}

}  // namespace DevServer
