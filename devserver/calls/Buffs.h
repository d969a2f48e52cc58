#pragma once

#include <string>

#include "devserver/Calls.h"

namespace DevServer {

// Gives a player a bonus for a time. Of the same one twice the better factor stays, for longer by what the other is
// worth. It counts as soon as the client has heard of a bonus, so that both work out the same.
void GrantBuff(World& world, int64_t player, const std::string& buff, double factor, int64_t seconds);
double BuffFactor(Request& request, std::string_view buff);  // At least 1, as clients count it.

}  // namespace DevServer
