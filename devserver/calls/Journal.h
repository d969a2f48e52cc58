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
// Likewise about somebody, whose name is the parameter "friend". Neighbours keep no diary.
void RememberFriend(World& world, int64_t player, const std::string& type, int64_t about, int64_t card = 0);

}  // namespace DevServer
