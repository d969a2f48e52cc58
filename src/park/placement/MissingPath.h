#pragma once

#include "engine/base/Object.h"

namespace Verantis::Pavilo {

// Tells the player that nobody comes to what they have just placed, and offers to lay a path there if that can be done.
void OfferPath(Engine::Object* sender, bool hasRoom);

}  // namespace Verantis::Pavilo
