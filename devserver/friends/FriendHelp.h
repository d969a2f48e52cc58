#pragma once

#include "devserver/Calls.h"

namespace DevServer {

// Each day there is something to do for each friend in a player's park. Whoever does it all earns half a star, and so
// does the owner, who hears of it the next morning.
constexpr int64_t JobsPerDay = 10;

int64_t JobsDone(World& world, int64_t helper, int64_t owner, int64_t day);
int64_t JobsDone(World& world, int64_t helper, int64_t owner);  // Today.
// Until now so many jobs were done that day. Answers how many of them are new.
int64_t ReportJobs(World& world, int64_t helper, int64_t owner, int64_t count, int64_t day);

int64_t FriendsInNeed(Request& request);   // In whose parks the player can still do something today.
int64_t PriceOfAllJobs(Request& request);  // In diamonds. It never costs more to help all than each of them.

// When a player comes back, those who were looked after while they were away are well.
void ShowHelp(Request& request);

}  // namespace DevServer
