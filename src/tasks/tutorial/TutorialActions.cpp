/*
 * Turns one named action of a tutorial step into messages on the bus. Focusing, opening the shop
 * and announcing a task each end in publishing, so nothing comes back to the caller. A name that
 * matches none of the three does nothing.
 */
#include "tasks/tutorial/TutorialActions.h"

#include "cards/ShopWindowAction.h"
#include "core/Logger.h"
#include "core/ServiceLocator.h"
#include "park/model/CameraMessages.h"
#include "park/model/IInstanceManager.h"
#include "park/model/RenderModules.h"
#include "park/model/SpatialModule.h"
#include "tasks/tutorial/TutorialMessages.h"
#include "ui/windows/Navigate.h"

namespace Verantis::Pavilo {

class ShopWindow;

namespace {

void Focus(IMessageBus* bus, Object* sender, const std::string& sprite) {
    for (const GameEntityPointer& entity : Service<IInstanceManager>()->Own().EntityManager->GetEntities()) {
        if (entity->Renderer->SpriteName == sprite) bus->Publish(FocusMessage(sender, entity->Spatial->Anchor()));
    }
}

void OpenShop(IMessageBus* bus, Object* sender, const std::string& place) {
    const std::optional<CardFilter> filter = CardFilter::OfShop(place);
    if (!filter) {
        Logger::Log("[Tutorial]openWindow needs a type and a category of cards: " + place, LogLevel::Warning);
    }
    // Without a filter the shop still opens, with a default CardFilter: a mistyped value costs the
    // player the right page, but not the window.
    bus->Publish(OpenWindow<ShopWindow>(sender, std::make_shared<ShopWindowAction>(filter.value_or(CardFilter()))));
}

}  // namespace

void RunTutorialAction(IMessageBus* bus, Object* sender, const TutorialStepAction& action) {
    if (action.Name == "focusGameEntity") Focus(bus, sender, action.Value);
    if (action.Name == "openWindow") OpenShop(bus, sender, action.Value);
    if (action.Name == "openTask") bus->Publish(MiniTaskTutorialMessage(sender, action.Value));
}

}  // namespace Verantis::Pavilo
