#pragma once

#include "core/Namespace.h"

namespace Verantis::Pavilo {

class VOCard;

// What the shop asks about the bargain of the day.
class IBargainManager {
public:
    virtual ~IBargainManager() = default;
    virtual bool SellsInstead(const VOCard& card) = 0;  // For less. False: the shop has to.
};

}  // namespace Verantis::Pavilo
