#pragma once

#include "devserver/Calls.h"

namespace DevServer {

// Every other week players of some experience are asked to reach a level within days, if they are likely to.
// data/level-challenges.json lists what they win.
void EndLevelChallenge(Request& request, int64_t levelReached);  // If it was about that level.

}  // namespace DevServer
