#pragma once

#include <string>

#include "devserver/Calls.h"

namespace DevServer {

// Writes something down in the player's diary. The type names the text, and the parameters stand in it.
void Remember(World& world, JsonObject& player, const std::string& type, const JsonObject& parameters = {});
inline void Remember(Request& request, const std::string& type, const JsonObject& parameters = {}) {
    Remember(request.World, request.State(), type, parameters);
}
// Likewise about a card, whose name is the parameter "card".
void RememberCard(Request& request, const std::string& type, int64_t card);

}  // namespace DevServer
