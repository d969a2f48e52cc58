#pragma once

#include "devserver/World.h"

namespace DevServer {

// After a while a neighbour looks at the offer: the one it is for, or anybody. They take what is worth as much as what
// they give; a friend says no to anything else.
void LetNeighbourConsider(World& world, const JsonObject& offer);

// Once a day some neighbours ask for parts that this player has, and offer others as rare.
void LetNeighboursWish(World& world, int64_t player);

}  // namespace DevServer
