#include "devserver/Calls.h"

namespace DevServer {

static const Answers known([](Calls& calls) {
    calls.Add("employees", "getEmployees", [](Request&) { return JsonList(); });
    calls.Add("employees", "getEmployeeSlots", [](Request&) { return JsonList(); });
});

}  // namespace DevServer
