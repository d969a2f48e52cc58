/*
 * Gives popup code fixed names for sprites and picks the one for a currency, without any state or
 * instance. The names are plain strings, so a misspelt one still compiles.
 */
#pragma once

#include "backend/Price.h"

namespace Verantis::Core {

// The sprites that popups show beside their text.
class NotificationIcons {
public:
    // The same sprite as Success, so the two can't be told apart by their value.
    static constexpr const char* Default = "success";
    static constexpr const char* Success = "success";
    static constexpr const char* Error = "error";
    static constexpr const char* HalfStar = "halfstar";
    static constexpr const char* FullStar = "freundschaftsstern02";
    static constexpr const char* EmptyStar = "freundschaftsstern04";
    static constexpr const char* HalfStarRight = "freundschaftsstern01";
    static constexpr const char* HalfStarLeft = "freundschaftsstern03";
    static constexpr const char* Diamond = "icon_diamond";
    static constexpr const char* Money = "collectMoney";
    static constexpr const char* FriendInvite = "icon_hands";
    // The name holds a letter outside ASCII: saving this file in another encoding would change its
    // bytes, and the sprite would no longer match.
    static constexpr const char* FriendRemove = "freundschaftkündige";
    static constexpr const char* Finish = "fertigstellen_farbig_gross";
    static constexpr const char* BoosterBronze = "b_bronze_n";
    static constexpr const char* BoosterSilver = "b_silver_n";
    static constexpr const char* BoosterGold = "b_gold_n";
    static constexpr const char* MessageSent = "message_check";
    static constexpr const char* Breeding = "breeding_fodder";
    static constexpr const char* Recharge = "icon_fill_object";
    static constexpr const char* BoosterPack = "boosterpack";
    static constexpr const char* Visitors = "picture_visitors";
    static constexpr const char* AdvisorDirectorSmall = "ranger_icon";
    static constexpr const char* AdvisorDirector = "zoo_director";
    static constexpr const char* AdvisorDirectorHappy = "zoo_director_new";
    static constexpr const char* AdvisorRangerSmall = "advisor_icon";
    static constexpr const char* AdvisorRanger = "zoo_ranger";
    static constexpr const char* AdvisorRangerHappy = "zoo_ranger_new";

    // Whatever isn't Premium counts as money, so a further currency would get that picture too
    // until it has a case here.
    static const char* GetIconForCurrency(Currency currency) { return currency == Currency::Premium ? Diamond : Money; }
    static const char* SmallIconOf(Currency currency) {  // Beside an amount.
        // Premium has one sprite for both sizes. Others differ: "icon_money" here, "collectMoney"
        // from the method above. PriceNotificationButton takes its icon from here, and asks for
        // none when the price is zero.
        return currency == Currency::Premium ? Diamond : "icon_money";
    }
};

}  // namespace Verantis::Core
