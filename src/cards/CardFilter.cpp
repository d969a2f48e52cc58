/*
 * Tests cards against a type mask and a category mask, and reads such a pair from the name of a
 * shop place. An Unknown type or a category of 0 sets no limit in FilterCard and gives way to the
 * present value in OverwriteWith.
 */
#include "cards/CardFilter.h"

#include <algorithm>

#include "engine/data/Text.h"

namespace Verantis::Pavilo {

std::optional<CardFilter> CardFilter::OfShop(const std::string& place) {
    const std::vector<std::string> parts = Split(place, '/');
    if (parts.size() < 3 || parts.front() != "ShopWindow") return {};
    const auto type = ParseWhole(parts[1]);
    const auto category = ParseWhole(parts[2]);
    if (!type || !category) return {};
    return CardFilter(static_cast<CardType>(*type), static_cast<int>(*category));
}

bool CardFilter::FilterCard(const VOCard& card) const {
    const bool anyType = Type == CardType::Unknown;
    if (!anyType && !Pavilo::Overlaps(card.Type, Type)) return false;
    // One common bit is enough: a Category of 6 passes a card with 4 but not one with 1.
    return Category == 0 || (card.Category & Category) != 0;
}

std::vector<CardPointer> CardFilter::Filter(const std::vector<CardPointer>& cards) const {
    std::vector<CardPointer> passing;
    std::ranges::copy_if(cards, std::back_inserter(passing),
                         [this](const CardPointer& card) { return FilterCard(*card); });
    return passing;
}

CardFilter CardFilter::OverwriteWith(const CardFilter& other) const {
    return CardFilter(other.Type == CardType::Unknown ? Type : other.Type,
                      other.Category > 0 ? other.Category : Category);
}

// Unlike in FilterCard, a category of 0 on either side overlaps with nothing here.
bool CardFilter::Overlaps(const CardFilter& other) const {
    return (Category & other.Category) > 0 && Pavilo::Overlaps(Type, other.Type);
}

}  // namespace Verantis::Pavilo
