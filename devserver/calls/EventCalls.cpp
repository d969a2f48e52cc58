#include "devserver/Calls.h"
#include "devserver/calls/AllCalls.h"

namespace DevServer {

void RegisterEventCalls(Calls& calls) {
    calls.Add("seasonalEvents", "getSeasonalEvents", [](Request&) { return JsonList(); });
    calls.Add("bargain", "getCurrentBargain", [](Request&) {});  // Nothing is on offer.
}

}  // namespace DevServer
