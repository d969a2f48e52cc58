#pragma once

#include <vector>

#include "cards/Card.h"

namespace Verantis::Pavilo {

struct Instance;

// An entry of the shop: a card, and how many of it stand in a park.
struct ShopCard {
    CardPointer Card;
    int InPark = 0;
    bool InLibrary = false;  // It is the player's: whether it is for sale doesn't matter.
    bool IsGift = false;     // For a friend: what the player has of it doesn't matter.
    bool IsSame(const ShopCard& other) const { return Card == other.Card; }
    bool IsCollected() const { return InPark > 0 || Card->Count() > 0; }
};

std::vector<ShopCard> MakeShopCards(const std::vector<CardPointer>& cards, const Instance& park);

}  // namespace Verantis::Pavilo
