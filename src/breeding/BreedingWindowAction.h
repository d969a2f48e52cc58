#pragma once

#include "cards/Card.h"
#include "park/view/menu/ContextMenu.h"
#include "ui/windows/Navigate.h"

namespace Verantis::Pavilo {

// What the breeding station opens with.
class BreedingWindowAction : public BaseWindowAction {
public:
    explicit BreedingWindowAction(GameEntity* enclosure) : Enclosure(enclosure) {}
    const Ref<GameEntity> Enclosure;  // Whose animals are to be bred; may be null.
};

void OpenBreedingWindow(Object* sender, GameEntity* enclosure);
// To where such animals can be bred, or bought first.
void LeadToBreeding(Object* sender, const CardPointer& species);
// For the menus of animals and enclosures.
ContextMenuButtonConfig BreedingMenuButton(GameEntity* enclosure);

}  // namespace Verantis::Pavilo
