#pragma once

#include <string>

#include "devserver/Calls.h"

namespace DevServer {

// Writes something down in the player's diary. The type names the text, and the parameters stand in it.
void Remember(Request& request, const std::string& type, const JsonObject& parameters = {});

}  // namespace DevServer
