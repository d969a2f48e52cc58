#pragma once

#include <functional>

#include "cards/Card.h"
#include "park/definitions/ObjectKinds.h"

namespace Verantis::Core {
class BaseWindow;
}

namespace Verantis::Pavilo {

CardPointer CardOfBuilding(BuildingType type);  // That the player owns, or else can have first. Null: there is none.

// Tells that the park lacks the building that a window belongs to, and leads to its card in the shop. The text has a
// place for its name: "requirement". Of one under construction it only tells that. In any case the window closes, as it
// does that.
void AskForBuilding(BaseWindow& window, BuildingType type, const char* text, std::function<void()> close);

}  // namespace Verantis::Pavilo
