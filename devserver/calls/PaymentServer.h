#pragma once

#include "devserver/Calls.h"

namespace DevServer {

// For requests that come without a session and name the player; null for somebody unknown.
JsonObject* FindPlayer(World& world, int64_t id);
void AddDiamonds(JsonObject& player, int64_t amount);
bool HasPaid(JsonObject& player);  // Ever, with real money.

// Who has bought diamonds for every day gets those of the days that have passed.
void PayDailyDiamonds(Request& request, int64_t days);

// What the store offers these days: "coinsOnTop", "flatrate"; to those who have never bought anything "firstPay".
struct StoreEvent {
    std::string Name;
    int64_t Start = 0;
    int64_t End = 0;
};
StoreEvent CurrentStoreEvent(World& world, JsonObject& player, int64_t secondsAgo = 0);

}  // namespace DevServer
