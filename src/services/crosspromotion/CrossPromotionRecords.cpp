/*
 * Writes the same data about player and game in two forms, a compact JSON object and the query
 * part of a web address.
 */
#include "services/crosspromotion/CrossPromotionRecords.h"

#include "engine/device/Http.h"

namespace Tessaly {

std::string CrosspromotionGameData::ToJsonString() const {
    // The number goes out as text and under two keys: 2 becomes "2" for both "customReward" and
    // "currencySystem".
    const std::string currency = std::to_string(CurrencySystem);
    return Engine::Json::Object({{"game", GameId},
                                 {"customReward", currency},
                                 {"currencySystem", currency},
                                 {"lang", Lang},
                                 {"os", OS},
                                 {"store", Store},
                                 {"userId", UserId}})
        .Compact();
}

std::string CrosspromotionGameData::ToURLParameter() const {
    // The user's id is wrapped in double quotes, unlike the game's number.
    return "?" + Engine::BuildQuery({{"game", std::to_string(GameId)},
                                     {"lang", Lang},
                                     {"os", OS},
                                     {"store", Store},
                                     {"userId", "\"" + UserId + "\""},
                                     {"show_all", "1"}});
}

}  // namespace Tessaly
