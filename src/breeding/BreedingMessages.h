/*
 * Tells listeners that a breeding has begun, and in which place.
 */
#pragma once

#include "breeding/BreedingSlotModel.h"
#include "core/MessageBus.h"

namespace Verantis::Pavilo {

struct BreedingStartedMessage : MessageBase {
    BreedingSlotModel Slot;
};

}  // namespace Verantis::Pavilo
