#include <algorithm>
#include <cstdlib>

#include "devserver/Calls.h"
#include "devserver/Catalogue.h"
#include "devserver/Life.h"
#include "devserver/calls/Level.h"
#include "devserver/calls/Payment.h"

// Once a day a chest of coins waits for a while, where it is worth opening. It holds more than the bank gives for the
// same diamonds.
namespace DevServer {

namespace {

constexpr int64_t Stay = 30 * SecondsOfMinute;
constexpr int64_t Round = 22 * SecondsOfHour;  // From one chest to the next, so that it doesn't come later every day.

JsonObject& Chest(Request& request) { return Object(request.State(), "coin_chest"); }

// Seconds since the chest came.
int64_t Age(Request& request) { return request.World.Now() - Whole(Chest(request), "since"); }
int64_t Content(Request& request) {
    return Whole(request.World.Data("buy-options").at("reward_coin_chest").at("price"));
}
bool IsThere(Request& request) { return !Flag(Chest(request), "sold") && Age(request) < Stay; }

JsonObject GetCoinChest(Request& request) {
    constexpr int64_t Riches = 20;  // Chests.
    const bool mayCome = Level(request) >= WholeConstant(request.World, "coins_chest_level_threshold") &&
                         Money(request, Currency::Coins) < Riches * Content(request);
    if (mayCome && std::abs(Age(request)) >= Round) {
        Chest(request) = {{"since", request.World.Now()}, {"sold", false}};
    }
    return {{"success", IsThere(request)},
            {"valid_until_delta", std::max<int64_t>(0, Stay - Age(request))},
            {"cooldown_until_delta", std::max<int64_t>(0, Round - Age(request))}};
}

JsonObject BuyCoinChest(Request& request) {
    const int64_t price = Whole(request.World.Data("buy-options").at("buy_coin_chest").at("price"));
    if (!IsThere(request) || Money(request, Currency::Premium) < price) return {{"success", false}};
    Chest(request)["sold"] = true;
    Pay(request, Currency::Premium, price);
    Money(request, Currency::Coins) += Content(request);
    return {{"success", true}};
}

}  // namespace

static const Answers knownCoinChestCalls([](Calls& calls) {
    calls.Add("CoinChest", "getCoinChest", GetCoinChest);
    calls.Add("CoinChest", "buyCoinChest", BuyCoinChest);
});

}  // namespace DevServer
