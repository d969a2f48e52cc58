#pragma once

#include <string>

#include "devserver/Calls.h"

namespace DevServer {

// Gives a player a bonus for a time. The same bonus again replaces the one before. It counts as soon as the client has
// heard of it, so that both work out the same.
void GrantBuff(World& world, int64_t player, const std::string& buff, double factor, int64_t seconds);
double BuffFactor(Request& request, std::string_view buff);  // At least 1, as clients count it.

}  // namespace DevServer
