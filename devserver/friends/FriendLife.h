#pragma once

#include "devserver/World.h"
#include "devserver/friends/Mail.h"

namespace DevServer {

int64_t Rose(World& world);  // She welcomes everybody, and refuses nobody.
// Neighbours answer after a while.
void ConsiderInvitation(World& world, int64_t neighbour, int64_t player);
// A letter that suits the occasion: data/letters.json has the words for each.
Letter LetterFor(World& world, int64_t from, int64_t player, const std::string& occasion, int64_t time);
// An "answer", or thanks for a "present".
void WriteBack(World& world, int64_t neighbour, int64_t player, const char* occasion);

}  // namespace DevServer
