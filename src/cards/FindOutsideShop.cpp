/*
 * Tries the ways to a card in a fixed order and publishes the window for the first that fits:
 * library, trade, museum. One call therefore opens at most one window, and the result tells the
 * caller whether it did.
 */
#include "cards/FindOutsideShop.h"

#include <algorithm>

#include "breeding/museum/MuseumManager.h"
#include "cards/CardUtils.h"
#include "cards/ICardManager.h"
#include "cards/ShopWindowAction.h"
#include "core/ServiceLocator.h"

namespace Verantis::Pavilo {

class MuseumWindow;
class ShopWindow;
class TradeWindow;

namespace {

void OpenLibrary(Object* sender, int card) {
    const auto own = std::make_shared<ShopWindowAction>(CardFilter(), card);
    own->IsOpenLibrary = true;
    Service<IMessageBus>()->Publish(OpenWindow<ShopWindow>(sender, own));
}

}  // namespace

bool IsFoundByMuseum(const VOCard& card) {
    // An exhibit may lack a fossil or DNA card, hence the null test. A part without RedeemCardId
    // compares unequal to the id.
    const auto makes = [&card](const CardPointer& part) { return part && part->RedeemCardId == card.Id; };
    const Service<MuseumManager> museum;
    return museum && std::ranges::any_of(museum->EraSlotModels(), [&](const EraSlotModel& exhibit) {
               return makes(exhibit.CardFossil()) || makes(exhibit.CardDna());
           });
}

bool FindOutsideShop(Object* sender, const VOCard& card) {
    // A card that the player owns but the shop sells as well goes on to the next tests.
    if (!card.InShop && card.Count() > 0) {
        OpenLibrary(sender, card.Id);
    } else if (CardUtils::HasAllParts(Service<ICardManager>()->GetCardPartByRedeemId(card.Id))) {
        Service<IMessageBus>()->Publish(OpenWindow<TradeWindow>(sender));
    } else if (IsFoundByMuseum(card)) {
        Service<IMessageBus>()->Publish(OpenWindow<MuseumWindow>(sender));
    } else {
        return false;
    }
    return true;
}

}  // namespace Verantis::Pavilo
