#pragma once

#include <optional>
#include <string>

#include "cards/CardFilter.h"
#include "ui/windows/Navigate.h"

namespace Verantis::Pavilo {

struct GiftReceiver {
    int UserId = 0;
    std::string Name;
};

// What the card shop and the gift shop open with.
class ShopWindowAction : public BaseWindowAction {
public:
    ShopWindowAction() = default;
    explicit ShopWindowAction(const CardFilter& filter, int cardId = 0) : CardId(cardId), Filter(filter) {}
    // At this card, among its like. Without a card, at the beginning.
    explicit ShopWindowAction(const CardPointer& card) {
        if (!card) return;
        CardId = card->Id;
        Filter = CardFilter(card->Type, card->Category);
    }

    int CardId = 0;  // To be selected; 0: none.
    int Wanted = 0;  // For a task: so many of one kind, those that the player has included. 0: it doesn't say.
    CardFilter Filter;
    bool IsOpenLibrary = false;  // The player's own cards instead of those for sale.
    bool IsForTank = false;      // What is bought for it is placed there, where Back leads.
    CardPointer ToSetFree;       // Offered first for this one: it is wanted for that.
    CardPointer Resident;        // For whom the player needs a home: placed when that is built.
    GiftReceiver Friend;         // Of the gift shop.
};

}  // namespace Verantis::Pavilo
