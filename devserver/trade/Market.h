#pragma once

#include "devserver/World.h"

namespace DevServer {

// Where players give parts of cards for others. One shared table has all offers:
//
//     {"id", "from", "slot", "to", "offered", "requested", "state", "ends"}
//
// The part that is offered lies in it and nowhere else. A done or cancelled offer stays while its slot rests: then
// "ends" is the end of that. The stock of neighbours isn't kept; they have no slots.
constexpr int64_t Anybody = 0;  // "to": the offer is for all.
constexpr int64_t AnyPart = 0;  // "requested": whatever is as rare as what is offered.

// First, what has ended goes: parts that nobody wanted return to their owners.
JsonList& OffersAt(World& world, int64_t time);
inline JsonList& Offers(World& world) { return OffersAt(world, world.Now()); }
bool IsOpen(const JsonObject& offer);
bool IsOpenTo(const JsonObject& offer, int64_t player);
bool IsTradable(World& world, int64_t card);
bool Satisfies(World& world, const JsonObject& offer, int64_t card);  // The card is what the offer asks for.

// Puts the part into an offer. False: the player has none.
bool Insert(World& world, JsonObject offer);
// The partner gives the part for what is offered, and the maker hears of it. False: the partner has none.
bool Exchange(World& world, JsonObject& offer, int64_t partner, int64_t card, int64_t time);
void TakeBack(World& world, JsonObject& offer);  // Its slot rests, and whom it was for hears of it.
void TurnDown(World& world, int64_t player, int64_t offer, int64_t time);  // By whom it is for.
constexpr int64_t SecondsOfRest = 1800;                                    // Of a slot that is done.

}  // namespace DevServer
