#include "tasks/tutorial/TutorialActions.h"

#include "cards/ShopWindowAction.h"
#include "core/Logger.h"
#include "core/ServiceLocator.h"
#include "engine/data/Text.h"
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

void OpenShop(IMessageBus* bus, Object* sender, const std::string& value) {
    auto action = std::make_shared<ShopWindowAction>();
    const std::vector<std::string> parts = Split(value, '/');
    const auto type = parts.size() > 1 ? ParseWhole(parts[1]) : std::nullopt;
    const auto category = parts.size() > 2 ? ParseWhole(parts[2]) : std::nullopt;
    const bool isFiltered = parts.front() == "ShopWindow";
    if (isFiltered && type && category) {
        action->Filter = CardFilter(static_cast<CardType>(*type), static_cast<int>(*category));
    } else if (isFiltered) {
        Logger::Log("[Tutorial]openWindow needs a type and a category of cards: " + value, LogLevel::Warning);
    }
    bus->Publish(OpenWindow<ShopWindow>(sender, action));
}

}  // namespace

void RunTutorialAction(IMessageBus* bus, Object* sender, const TutorialStepAction& action) {
    if (action.Name == "focusGameEntity") Focus(bus, sender, action.Value);
    if (action.Name == "openWindow") OpenShop(bus, sender, action.Value);
    if (action.Name == "openTask") bus->Publish(MiniTaskTutorialMessage(sender, action.Value));
}

}  // namespace Verantis::Pavilo
