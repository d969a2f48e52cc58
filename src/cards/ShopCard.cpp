#include "cards/ShopCard.h"

#include <unordered_map>

#include "core/ServiceLocator.h"
#include "park/model/IInstanceManager.h"
#include "park/model/ParkObjectDataProvider.h"

namespace Verantis::Pavilo {

// All at once: looking through the park for each card would take far too long.
std::vector<ShopCard> MakeShopCards(const std::vector<CardPointer>& cards) {
    std::unordered_map<int, int> inPark;
    for (const GameEntityPointer& entity : Service<IInstanceManager>()->Current().EntityManager->GetEntities()) {
        if (const auto* object = entity->GetModule<ParkObjectDataProvider>()) ++inPark[object->CardId()];
    }
    std::vector<ShopCard> entries;
    entries.reserve(cards.size());
    for (const CardPointer& card : cards) entries.push_back({card, inPark[card->Id]});
    return entries;
}

}  // namespace Verantis::Pavilo
