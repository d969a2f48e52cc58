#include "breeding/BreedingWindowAction.h"

#include "core/ILocalization.h"
#include "core/ServiceLocator.h"
#include "park/view/menu/ContextMenuBase.h"

namespace Verantis::Pavilo {

class BreedingWindow;

void OpenBreedingWindow(Object* sender, GameEntity* enclosure) {
    Service<IMessageBus>()->Publish(
        OpenWindow<BreedingWindow>(sender, std::make_shared<BreedingWindowAction>(enclosure)));
}

ContextMenuButtonConfig BreedingMenuButton(GameEntity* enclosure) {
    return {.Icon = ContextMenuIcons::Breeding,
            .ClickDelegate = [place = Ref<GameEntity>(enclosure)](
                                 ContextMenuButton& button) { OpenBreedingWindow(&button, place.Get()); },
            .ToolTip = Loca::Get("tt_context_menu_building_breed")};
}

}  // namespace Verantis::Pavilo
