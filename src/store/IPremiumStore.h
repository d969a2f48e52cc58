#pragma once

#include "core/ServiceLocator.h"

namespace Verantis::Pavilo {

// Sells premium currency for real money.
class IPremiumStore {
public:
    virtual ~IPremiumStore() = default;
    virtual void Open() = 0;
};

// Before the login there is none, and nothing happens.
inline void OpenPremiumStore() {
    const Service<IPremiumStore> store;
    if (store) store->Open();
}

}  // namespace Verantis::Pavilo
