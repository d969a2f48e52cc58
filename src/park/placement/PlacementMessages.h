#pragma once

#include "core/MessageBus.h"
#include "park/model/Cell.h"

namespace Verantis::Pavilo {

// What the player has placed or moved stays where it is: the back end agrees.
struct PlacementFinishedMessage : MessageBase {
    Pavilo::Cell Cell;  // One that it covers.
};

}  // namespace Verantis::Pavilo
