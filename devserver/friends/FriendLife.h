#pragma once

#include "devserver/World.h"

namespace DevServer {

// Neighbours answer after a while.
void ConsiderInvitation(World& world, int64_t neighbour, int64_t player);
void ConsiderLetter(World& world, int64_t neighbour, int64_t player);

}  // namespace DevServer
