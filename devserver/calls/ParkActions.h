#pragma once

#include "devserver/Calls.h"

namespace DevServer {

// Carries out what the player did in the park, and tells what became of it: {"action", "success", …}. An action that
// makes no sense is refused and changes nothing.
JsonObject ExecuteAction(Request& request, const JsonObject& action);

}  // namespace DevServer
