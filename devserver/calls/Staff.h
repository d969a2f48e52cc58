#pragma once

#include "devserver/Calls.h"

namespace DevServer {

// What the staff has got done since then: jobs by their kind. Who has left meanwhile has worked, too.
JsonObject WorkOfStaff(Request& request, int64_t begin);

}  // namespace DevServer
