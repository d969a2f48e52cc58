#include "devserver/calls/Rewards.h"

#include <stdexcept>

#include "devserver/calls/Boosters.h"
#include "devserver/calls/Cards.h"
#include "devserver/calls/Payment.h"
#include "engine/data/Text.h"

namespace DevServer {

JsonObject GiveRewards(Request& request, const std::string& rewards) {
    int64_t coins = 0;
    int64_t diamonds = 0;
    JsonList things;
    for (const std::string& reward : Engine::Split(rewards, ';')) {
        const std::vector<std::string> parts = Engine::Split(reward, ':');
        const int64_t value = Engine::ParseWhole(parts.at(1)).value();
        const int64_t amount = parts.size() > 2 ? Engine::ParseWhole(parts[2]).value() : 1;
        if (parts[0] == "money") {
            coins += value;
        } else if (parts[0] == "premium") {
            diamonds += value;
        } else if (parts[0] == "card") {
            AddCards(request, value, amount);
            things.push_back(JsonObject{{"type", "card"}, {"value", value}, {"amount", amount}});
        } else if (parts[0] == "booster") {
            for (int64_t i = 0; i < amount; ++i) AddBooster(request.State(), static_cast<BoosterQuality>(value));
            things.push_back(JsonObject{{"type", "booster"}, {"value", value}});
        } else {
            throw std::runtime_error("there is no reward \"" + reward + "\"");
        }
    }
    Money(request, Currency::Coins) += coins;
    Money(request, Currency::Premium) += diamonds;
    return {{"balance_gain", coins}, {"balance_premium_gain", diamonds}, {"rewards", things}};
}

}  // namespace DevServer
