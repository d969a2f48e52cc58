#pragma once

#include "cards/CardUtils.h"
#include "cards/ICardManager.h"
#include "core/ServiceLocator.h"
#include "park/definitions/IFactoryManager.h"
#include "park/objects/KindFactories.h"

namespace Verantis::Pavilo {

// Of the cards that place such a kind, the one that the player owns or can have first. Null: there is none.
template <class Factory, class Test>
CardPointer NearestCard(Test test) {
    std::vector<CardPointer> cards;
    for (const auto& kind : Service<IFactoryManager>()->GetFactory<Factory>()->Templates.GetTemplates()) {
        const CardPointer card = test(*kind) ? Service<ICardManager>()->GetCard(kind->CardId) : nullptr;
        if (card) cards.push_back(card);
    }
    return CardUtils::Nearest(cards);
}

}  // namespace Verantis::Pavilo
