#pragma once

#include "devserver/guilds/Guild.h"

// Each day a new contest begins, in which guilds collect animals of one kind for three days. A guild takes part in one
// at a time. Then all members who gave some get cards, by the place of their guild. What began before the guild did is
// closed to it, so on its first day it may collect for the next one already.
namespace DevServer {

struct Contest {
    int64_t Id;  // Counts the days.
    int64_t Begins, Ends;
    int64_t Animal;  // Cards.
    int64_t Reward;
};
std::vector<Contest> RunningContests(World& world, int64_t time);  // The newest first.
Contest EmptiestContest(World& world, int64_t time);               // Of the running ones.
std::optional<Contest> ContestOf(const Guild& guild);              // That runs, and in which it takes part.
bool IsBehind(const Guild& guild, const Contest& contest);

bool JoinContest(Guild& guild, int64_t player, int64_t contest);
bool GiveToContest(Guild& guild, int64_t player, int64_t amount);

void EndContests(World& world, int64_t time);  // Gives the prizes of those that are over, once.

}  // namespace DevServer
