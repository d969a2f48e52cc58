#include "devserver/Calls.h"
#include "devserver/calls/AllCalls.h"

namespace DevServer {

void RegisterEmployeeCalls(Calls& calls) {
    calls.Add("employees", "getEmployees", [](Request&) { return JsonList(); });
    calls.Add("employees", "getEmployeeSlots", [](Request&) { return JsonList(); });
}

}  // namespace DevServer
