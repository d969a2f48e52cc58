#pragma once

#include "engine/base/Object.h"

namespace Verantis::Pavilo {

// Tells the player that nobody comes to what they have just placed, and offers to lay a path there.
void OfferPath(Engine::Object* sender);

}  // namespace Verantis::Pavilo
