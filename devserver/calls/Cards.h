#pragma once

#include "devserver/Calls.h"

namespace DevServer {

// What a player has of a card: {"id", "count", "built", "placed", "last_action", "returned", "worn", …}. So many stand
// in the park, and so often one was put there; so many came back from it, and some of these have run empty or must
// rest. Parts are kept apart from whole cards.
JsonObject& Holding(Request& request, int64_t card);
// The card as clients read it after a purchase and the like: with what the player has of it now.
JsonObject CardAnswer(Request& request, int64_t card);
// Gives or takes away cards; false when there aren't that many.
bool AddCards(Request& request, int64_t card, int64_t amount);
bool AddCards(World& world, int64_t player, int64_t card, int64_t amount);  // Of anybody.
int64_t CountOwned(World& world, int64_t player, int64_t card);             // Those in the park, too.
bool HasPlentyOf(World& world, int64_t player, int64_t card);               // Nobody needs a fifth giraffe.

// Some animals live in houses that are sold at higher levels only.
bool CanBeHoused(Request& request, const JsonObject& animal);
bool CanMoveInSoon(Request& request, const JsonObject& animal);  // Such a house takes days of saving.
// What stands in enclosures suits one that the player has. The laboratory is in the museum.
bool HasPlaceFor(Request& request, const JsonObject& card);

// Placing something in the park uses up a card. The answer is the card as clients read it, or null when the player has
// none left.
Json PlayCard(Request& request, int64_t card);
// What is removed from the park becomes a card again.
Json TakeBackCard(Request& request, int64_t card, int64_t amount = 1);
// Whether the card that was just played comes from the park: new ones are played first. Nobody earns experience by
// placing things again and again.
bool PlaysReturnedCard(Request& request, int64_t card);

}  // namespace DevServer
