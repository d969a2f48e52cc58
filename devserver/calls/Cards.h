#pragma once

#include "devserver/Calls.h"

namespace DevServer {

// Placing something in the park uses up a card. The answer is the card as clients read it, or null when the player has
// none left.
Json PlayCard(Request& request, int64_t card);
// What is removed from the park becomes a card again.
Json TakeBackCard(Request& request, int64_t card, int64_t amount = 1);

}  // namespace DevServer
