#pragma once

#include <string>
#include <vector>

#include "store/PaymentNotifications.h"

namespace Verantis::Pavilo {

// A package of diamonds in the store. Those of an offer, "product packages", are only shown while it lasts.
struct VOPaymentConfig {
    std::string Identifier;  // Of the platform store's product.
    int Coins = 0;           // Diamonds, in fact; with the bonus.
    int Bonus = 0;           // In percent.
    bool IsBestPrice = false;
    std::vector<std::vector<int>> RewardCards;  // Ids, in groups of which the player chooses one.
    bool IsProductPackage = false;
    int MinimumCoins = 0;
    int DailyCoins = 0;  // Of a flat rate.
    std::string Event;   // The name of the offer.

    OrderedMap<int, int> GetPreviewValues() const;                 // Counts by card id, over all groups.
    std::vector<PaymentSelectionEntryData> GetInfoValues() const;  // One entry for each group.
    bool HasPaymentCard(int cardId) const { return GetPreviewValues().Contains(cardId); }

    void Fields(JsonFields& json) {
        json("identifier", Identifier)("coins", Coins)("bonus", Bonus)("isBestPrice", IsBestPrice);
        json("card_rewards", RewardCards)("isProductPackage", IsProductPackage)("minimumCoins", MinimumCoins);
        json("dailyCoins", DailyCoins)("event", Event);
    }
};

}  // namespace Verantis::Pavilo
