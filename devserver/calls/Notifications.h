#pragma once

#include "devserver/World.h"

namespace DevServer {

// Leaves a message for a player. It is listed until the client reports it fetched.
void Notify(World& world, int64_t player, int type, const Json& parameters, int delaySeconds = 0);

}  // namespace DevServer
