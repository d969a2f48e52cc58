#pragma once

#include "devserver/Calls.h"

namespace DevServer {

// Whoever comes back on another day finds a booster, and on every fifth day in a row a card as well.
void GiveDailyGifts(Request& request);

}  // namespace DevServer
