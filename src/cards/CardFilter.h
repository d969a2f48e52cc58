#pragma once

#include <optional>
#include <string>
#include <vector>

#include "cards/Card.h"

namespace Verantis::Pavilo {

// Opens the shop or the card bar at a group of cards. Without a category all of its types pass.
class CardFilter {
public:
    CardFilter() = default;  // Everything passes.
    explicit CardFilter(CardType type, int category = 0) : Type(type), Category(category) {}
    // "ShopWindow/1/0" is the shop at a card type and a category. Nothing: it is another place.
    static std::optional<CardFilter> OfShop(const std::string& place);

    CardType Type = CardType::Unknown;
    int Category = 0;

    bool FilterCard(const VOCard& card) const;
    std::vector<CardPointer> Filter(const std::vector<CardPointer>& cards) const;
    CardFilter OverwriteWith(const CardFilter& other) const;
    bool Overlaps(const CardFilter& other) const;
    bool operator==(const CardFilter&) const = default;
};

}  // namespace Verantis::Pavilo
