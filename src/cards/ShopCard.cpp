#include "cards/ShopCard.h"

#include "park/model/IInstanceManager.h"

namespace Verantis::Pavilo {

// All at once: looking through the park for each card would take far too long.
std::vector<ShopCard> MakeShopCards(const std::vector<CardPointer>& cards, const Instance& park) {
    auto inPark = park.EntityManager->GetCardIds();
    for (const int path : park.Paths->GetCardIds()) inPark.insert(path);
    std::vector<ShopCard> entries;
    entries.reserve(cards.size());
    for (const CardPointer& card : cards) entries.push_back({card, static_cast<int>(inPark.count(card->Id))});
    return entries;
}

}  // namespace Verantis::Pavilo
