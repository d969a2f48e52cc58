#pragma once

#include "devserver/Calls.h"

namespace DevServer {

// What the card brings of the money of the running event: when it is bought and, if it is a landmark, with each of its
// rewards.
int64_t EventMoneyOf(World& world, int64_t card);
// Gives it to the player. Returns the sum.
int64_t EarnEventMoney(Request& request, int64_t card, int64_t amount = 1);
// What players buy for themselves brings its money only while they keep it: whoever gives such cards away loses it
// again. Older ones, which brought none, go first.
void EarnEventMoneyWhileKept(Request& request, int64_t card, int64_t amount);
void LoseEventMoney(Request& request, int64_t card, int64_t amount);

// The player has made a card of these parts. If it was the main prize of the running event, others take its place,
// unless there are parts for another one.
void ReplacePrize(Request& request, int64_t part);

// The catalogue as it is today: the decorations of an event are for sale while it lasts.
JsonList CardsOfToday(World& world);

}  // namespace DevServer
