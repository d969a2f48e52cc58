#pragma once

#include "devserver/Calls.h"

namespace DevServer {

// What the hired staff gets done in so many minutes: jobs by their kind.
JsonObject WorkOfStaff(Request& request, int64_t minutes);

}  // namespace DevServer
