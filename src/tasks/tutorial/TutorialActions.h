#pragma once

#include "tasks/tutorial/TutorialRecords.h"

namespace Engine {
class Object;
}
namespace Verantis::Core {
class IMessageBus;
}

namespace Verantis::Pavilo {

// What happens when a step begins:
//     focusGameEntity animals.lion   the camera looks at every object with that picture
//     openWindow ShopWindow/1/0      the shop, at a type and a category of cards
//     openTask feed:5                what the bar of small tasks says about it
void RunTutorialAction(Core::IMessageBus* bus, Object* sender, const TutorialStepAction& action);

}  // namespace Verantis::Pavilo
