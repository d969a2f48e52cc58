#pragma once

#include "devserver/World.h"

namespace DevServer {

// Neighbours answer after a while.
void ConsiderInvitation(World& world, int64_t neighbour, int64_t player);
// An "answer", or thanks for a "present"; data/letters.json has the words for each occasion.
void WriteBack(World& world, int64_t neighbour, int64_t player, const char* occasion);

}  // namespace DevServer
