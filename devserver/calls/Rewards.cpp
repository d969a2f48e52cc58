/*
 * Turns reward texts from the tables into one object and hands its contents to the player. Reading
 * comes first and throws on anything malformed, so a faulty text gives nothing at all rather than
 * a part. The same object then serves as the answer to the client, and giving may still change it.
 */
#include "devserver/calls/Rewards.h"

#include <stdexcept>

#include "devserver/calls/Boosters.h"
#include "devserver/calls/Cards.h"
#include "devserver/calls/ParkSimulation.h"
#include "devserver/calls/Payment.h"
#include "devserver/calls/TaskCalls.h"
#include "engine/data/Text.h"

namespace DevServer {

JsonObject ReadRewards(const std::string& text) {
    int64_t coins = 0;
    int64_t diamonds = 0;
    JsonList things;
    for (const std::string& reward : Engine::Split(text, ';')) {
        const std::vector<std::string> parts = Engine::Split(reward, ':');
        const int64_t value = Engine::ParseWhole(parts.at(1)).value();
        // A reward without a third part counts once: "booster:3" is one booster of quality 3. Text
        // that is no whole number throws.
        const int64_t amount = parts.size() > 2 ? Engine::ParseWhole(parts[2]).value() : 1;
        if (parts[0] == "money") {
            // Money and diamonds add up over the whole text, so "money:500;money:200" gives 700,
            // while the other things stay separate entries.
            coins += value;
        } else if (parts[0] == "premium") {
            diamonds += value;
        } else if (parts[0] == "card" || parts[0] == "booster" || parts[0] == "storedmoney" || parts[0] == "usertask") {
            things.push_back(JsonObject{{"type", parts[0]}, {"value", value}, {"amount", amount}});
        } else {
            throw std::runtime_error("there is no reward \"" + reward + "\"");
        }
    }
    return {{"balance_gain", coins}, {"balance_premium_gain", diamonds}, {"rewards", things}};
}

static void GiveThing(Request& request, JsonObject& reward) {
    const std::string type = Text(reward, "type");
    const int64_t value = Whole(reward, "value");
    const int64_t amount = Whole(reward, "amount");
    if (type == "card") AddCards(request, value, amount);
    // The value named a kind of task until now. The number that the player's task got replaces it,
    // which is why the reward is passed as changeable.
    if (type == "usertask") reward["value"] = GiveSmallTask(request, value);
    if (type == "storedmoney") {  // It lies in the till at the entrance.
        Json& till = Object(OwnPark(request), "park")["money"];
        till = Whole(till) + value;
    }
    // Boosters are added one by one, so an amount of 0 adds none.
    for (int64_t i = 0; type == "booster" && i < amount; ++i) {
        AddBooster(request.State(), static_cast<BoosterQuality>(value));
    }
}

// Expects the members that ReadRewards creates. Each call gives everything again.
void Give(Request& request, JsonObject& rewards) {
    Money(request, Currency::Coins) += Whole(rewards, "balance_gain");
    Money(request, Currency::Premium) += Whole(rewards, "balance_premium_gain");
    for (Json& each : List(rewards, "rewards")) GiveThing(request, each.as_object());
}

JsonObject GiveRewards(Request& request, const std::string& text) {
    JsonObject rewards = ReadRewards(text);
    Give(request, rewards);
    return rewards;
}

}  // namespace DevServer
