#pragma once

#include "cards/Card.h"
#include "park/model/GameEntity.h"

namespace Verantis::Pavilo {

// When the player has placed all they wanted: tells them that nobody comes there, and offers to lay a path if that can
// be done.
void OfferPath(const GameEntityPointer& unreached);

CardPointer OwnedPath();  // The one that reaches farthest; null: there is none.

}  // namespace Verantis::Pavilo
