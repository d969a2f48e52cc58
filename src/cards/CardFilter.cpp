#include "cards/CardFilter.h"

#include <algorithm>

namespace Verantis::Pavilo {

bool CardFilter::FilterCard(const VOCard& card) const {
    const bool anyType = Type == CardType::Unknown;
    if (!anyType && !Pavilo::Overlaps(card.Type, Type)) return false;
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

bool CardFilter::Overlaps(const CardFilter& other) const {
    return (Category & other.Category) > 0 && Pavilo::Overlaps(Type, other.Type);
}

}  // namespace Verantis::Pavilo
