/*
 * Names sprites as compile-time strings, so that popups and their callers share one spelling of
 * each. The class holds no state and needs no instance: the constants are used directly, as by the
 * error popup, and two static functions choose a sprite by currency. A misspelt sprite name still
 * compiles, since these are plain strings.
 */
#pragma once

#include "backend/Price.h"

namespace Verantis::Core {

// The sprites that popups show beside their text.
class NotificationIcons {
public:
    // The same sprite as SUCCESS: a change to one does not carry over to the other.
    static constexpr const char* DEFAULT = "success";
    static constexpr const char* SUCCESS = "success";
    static constexpr const char* ERROR = "error";
    static constexpr const char* HALF_STAR = "halfstar";
    static constexpr const char* FULL_STAR = "freundschaftsstern02";
    static constexpr const char* EMPTY_STAR = "freundschaftsstern04";
    static constexpr const char* HALF_STAR_RIGHT = "freundschaftsstern01";
    static constexpr const char* HALF_STAR_LEFT = "freundschaftsstern03";
    static constexpr const char* DIAMOND = "icon_diamond";
    static constexpr const char* MONEY = "collectMoney";
    static constexpr const char* FRIEND_INVITE = "icon_hands";
    // The name holds a letter outside ASCII, so its bytes depend on the encoding in which this
    // file is saved and compiled.
    static constexpr const char* FRIEND_REMOVE = "freundschaftkündige";
    static constexpr const char* FINISH = "fertigstellen_farbig_gross";
    static constexpr const char* BOOSTER_BRONZE = "b_bronze_n";
    static constexpr const char* BOOSTER_SILVER = "b_silver_n";
    static constexpr const char* BOOSTER_GOLD = "b_gold_n";
    static constexpr const char* MESSAGE_SENT = "message_check";
    static constexpr const char* BREEDING = "breeding_fodder";
    static constexpr const char* RECHARGE = "icon_fill_object";
    static constexpr const char* BOOSTER_PACK = "boosterpack";
    static constexpr const char* VISITORS = "picture_visitors";
    static constexpr const char* ADVISOR_DIRECTOR_SMALL = "ranger_icon";
    static constexpr const char* ADVISOR_DIRECTOR = "zoo_director";
    static constexpr const char* ADVISOR_DIRECTOR_HAPPY = "zoo_director_new";
    static constexpr const char* ADVISOR_RANGER_SMALL = "advisor_icon";
    static constexpr const char* ADVISOR_RANGER = "zoo_ranger";
    static constexpr const char* ADVISOR_RANGER_HAPPY = "zoo_ranger_new";

    // Only Premium gets the diamond; every other currency value falls through to MONEY.
    static const char* GetIconForCurrency(Currency currency) { return currency == Currency::Premium ? DIAMOND : MONEY; }
    // Differs from GetIconForCurrency only for currencies other than Premium: "icon_money" here,
    // "collectMoney" there.
    static const char* SmallIconOf(Currency currency) {  // Beside an amount.
        return currency == Currency::Premium ? DIAMOND : "icon_money";
    }
};

}  // namespace Verantis::Core
