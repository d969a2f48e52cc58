#pragma once

#include <cstdint>

#include "core/ServiceLocator.h"

namespace Verantis::Pavilo {

// Sells premium currency for real money.
class IPremiumStore {
public:
    virtual ~IPremiumStore() = default;
    virtual void Open(int64_t missingDiamonds) = 0;  // For what the player wants. 0: they only look.
};

// Before the login there is none, and nothing happens.
inline void OpenPremiumStore(int64_t missingDiamonds = 0) {
    const Service<IPremiumStore> store;
    if (store) store->Open(missingDiamonds);
}

}  // namespace Verantis::Pavilo
