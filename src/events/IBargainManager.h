#pragma once

#include "cards/Card.h"

namespace Verantis::Pavilo {

// What the shop asks about the bargain of the day.
class IBargainManager {
public:
    virtual ~IBargainManager() = default;
    virtual VOPrice PriceOf(const VOCard& card) const = 0;  // Today.
    virtual bool SellsInstead(const VOCard& card) = 0;      // For less. False: the shop has to.
};

}  // namespace Verantis::Pavilo
