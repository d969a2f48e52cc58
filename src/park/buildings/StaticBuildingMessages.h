#pragma once

#include <vector>

#include "core/MessageBus.h"
#include "park/buildings/StaticBuildingRecords.h"

namespace Verantis::Pavilo {

// After each change. Whoever publishes it sets the list.
struct UpdateStaticBuildingsMessage : MessageBase {
    std::vector<VOStaticBuilding> Buildings;
};

}  // namespace Verantis::Pavilo
