#include "cards/UseCard.h"

#include "cards/CardMessages.h"
#include "core/ServiceLocator.h"
#include "park/definitions/IFactoryManager.h"
#include "park/placement/CardPlacementInputMode.h"
#include "park/placement/DragDropManager.h"
#include "ui/windows/Navigator.h"

namespace Verantis::Pavilo {

class VivariumWindow;

namespace {

void Drop(DragDropManager& manager, const CardPointer& card, DragDropMode mode, bool dragged) {
    if (dragged) return manager.DoDragDrop(card, mode);
    const GameEntityPointer entity = mode == DragDropMode::Charge
                                         ? nullptr
                                         : Service<IFactoryManager>()->CreateNewEntityFromCard(card->Id, card->Type);
    manager.DoClickClick(card, mode, entity);
}

// Into the tank that a vivarium window shows.
bool DropIntoVivarium(const CardPointer& card, bool dragged) {
    auto* manager = ServiceLocator::Get<IVivariumDragDropManager>();
    const auto* navigator = Navigator::Instance();
    if (!manager || !navigator || navigator->GetOpenWindowType() != TypeId::Of<VivariumWindow>()) return false;
    const bool isObject = card->Type == CardType::EnclosureObject;
    if (!isObject && !Overlaps(card->Type, CardType::Animal | CardType::Baby)) return false;
    Drop(*manager, card, isObject ? DragDropMode::VivariumObjectPlacement : DragDropMode::VivariumAnimalPlacement,
         dragged);
    return true;
}

}  // namespace

void UseCard(Object* sender, const CardPointer& card, bool dragged) {
    if (const auto special = card->GetCardInfo<SpecialCard>()) {
        special->UseSpecialCard();
    } else if (card->Type == CardType::Fodder) {
        Drop(*Service<DragDropManager>(), card, DragDropMode::Charge, dragged);
    } else if (!DropIntoVivarium(card, dragged)) {
        if (const auto mode = MakePlacementMode(card, dragged)) Service<InputManager>()->StartInputMode(mode);
        if (card->Type == CardType::Npc && !dragged) return;  // It is on its way, and in nobody's hand.
    }
    Service<IMessageBus>()->Publish(CardSelectedMessage(sender, card));
}

}  // namespace Verantis::Pavilo
