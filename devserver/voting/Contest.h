#pragma once

#include <string>
#include <vector>

#include "devserver/Json.h"

// The picture contest: a round lasts from Monday to Monday. Whoever has taken part in it is ranked by the points that
// the others gave; the first ones are paid, and the best three remembered.
namespace DevServer {

class World;

struct ContestPicture {
    int64_t Owner = 0;
    std::string Name;  // See Album.h.
    Json Message;      // A text, or one for each language.
    int64_t Entered = 0;
    int64_t Score = 0;
    int64_t Date = 0;  // Of the end of its round.
};

int64_t NextRestart(World& world);  // Ends what is over.
std::vector<ContestPicture> Ranking(World& world);
std::vector<ContestPicture> Winners(World& world);  // Of earlier rounds, the last one first.

void Enter(World& world, int64_t player, const std::string& picture, const std::string& message);
bool HasVoted(World& world, int64_t player, int64_t owner);
// False: they have voted for it already, it is their own, or there is none.
bool Vote(World& world, int64_t player, int64_t owner, int64_t points);

}  // namespace DevServer
