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
    // At this card, among its like.
    explicit ShopWindowAction(const VOCard& card) : ShopWindowAction(CardFilter(card.Type, card.Category), card.Id) {}

    int CardId = 0;  // To be selected; 0: none.
    CardFilter Filter;
    bool IsOpenLibrary = false;  // The player's own cards instead of those for sale.
    GiftReceiver Friend;         // Of the gift shop.
};

}  // namespace Verantis::Pavilo
