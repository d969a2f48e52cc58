#pragma once

#include "core/Namespace.h"
#include "engine/data/JsonRecord.h"

namespace Verantis::Pavilo {

// A difference to add to what the player has.
struct BalanceChange {
    int Default = 0;
    int Premium = 0;
    void Fields(JsonFields& json) { json("balance_change", Default)("balance_premium_change", Premium); }
};

class IBalanceProvider {
public:
    virtual ~IBalanceProvider() = default;
    virtual void UpdateBalance(const BalanceChange& change) = 0;
};

}  // namespace Verantis::Pavilo
