#include "devserver/Calls.h"

namespace DevServer {

static const Answers known([](Calls& calls) {
    calls.Add("bargain", "getCurrentBargain", [](Request&) {});  // Nothing is on offer.
});

}  // namespace DevServer
