#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "backend/Balance.h"
#include "cards/Card.h"
#include "ui/popups/BackendNotification.h"

// What the popups about cards show. Each stands beside the name of its view.
namespace Verantis::Pavilo {

// Asks how many cards to give away, and for what. The view writes the player's choice into it.
class SellCardNotification;
class SellCardNotificationData : public INotificationData {
public:
    enum class Options { None, Sell, Release };  // Only animals can be released, for experience.

    CardPointer Card;
    Options Option = Options::Sell;
    int Amount = 1;
};
// Asks beginning with that option, and gives away what the player says.
void AskWhatToGiveAway(Object* sender, const CardPointer& card, SellCardNotificationData::Options option);

// Asks how many cards to buy. The view writes the player's choice into it.
class BuyCardNotification;
class BuyCardNotificationData : public INotificationData {
public:
    BuyCardNotificationData() = default;
    // With the usual question. Presents need no home in the player's own park.
    explicit BuyCardNotificationData(const CardPointer& card, bool isGift = false);

    CardPointer Card;
    int Amount = 1;
    int Room = 0;                                // For more such animals in the homes that stand; 0: there is none yet.
    std::optional<Balance> UserMoney;            // To warn of a price beyond it.
    std::function<VOPrice(int amount)> PriceOf;  // Instead of the card's own.
};

class FreeCardNotification;
class FreeCardNotificationData : public BackendNotificationData {
public:
    std::vector<CardPointer> Cards;
};

}  // namespace Verantis::Pavilo
