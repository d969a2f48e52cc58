/*
 * Turns a wish to breed into a window message: the enclosure is wrapped in an action and published
 * on the message bus, from a menu button or directly. With a species instead of an enclosure, the
 * home of a pair decides whether the breeding window or the shop opens.
 */
#include "breeding/BreedingWindowAction.h"

#include "breeding/BreedingManager.h"
#include "cards/ShopWindowAction.h"
#include "core/ILocalization.h"
#include "core/ServiceLocator.h"
#include "park/view/menu/ContextMenuBase.h"
#include "ui/windows/Navigator.h"

namespace Verantis::Pavilo {

class BreedingWindow;
class ShopWindow;

void OpenBreedingWindow(Object* sender, GameEntity* enclosure) {
    Service<IMessageBus>()->Publish(
        OpenWindow<BreedingWindow>(sender, std::make_shared<BreedingWindowAction>(enclosure)));
}

void LeadToBreeding(Object* sender, const CardPointer& species) {
    // The species must not be null, as it is dereferenced at once.
    GameEntity* home = HomeOfPair(*species);
    std::shared_ptr<BaseWindowAction> action = std::make_shared<ShopWindowAction>(species);
    if (home) action = std::make_shared<BreedingWindowAction>(home);
    // Set before publishing, because the message carries this action along.
    action->Back = Navigator::WayBack();
    Service<IMessageBus>()->Publish(home ? OpenWindow<BreedingWindow>(sender, action)
                                         : OpenWindow<ShopWindow>(sender, action));
}

ContextMenuButtonConfig BreedingMenuButton(GameEntity* enclosure) {
    // The lambda outlives this call, so it keeps a Ref and fetches the enclosure at the click.
    return {.Icon = ContextMenuIcons::Breeding,
            .ClickDelegate = [place = Ref<GameEntity>(enclosure)](
                                 ContextMenuButton& button) { OpenBreedingWindow(&button, place.Get()); },
            .ToolTip = Loca::Get("tt_context_menu_building_breed")};
}

}  // namespace Verantis::Pavilo
