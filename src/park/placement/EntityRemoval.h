#pragma once

#include "park/model/GameEntity.h"

namespace Verantis::Pavilo {

// The player takes an object out of the park, and with it all that it holds. Whatever speaks against it floats up over
// the object, and nothing is removed: false.
bool RemoveFromPark(const GameEntityPointer& entity);

// Only what it holds goes, all together.
void RemoveContents(const GameEntityPointer& entity);

}  // namespace Verantis::Pavilo
