#pragma once

namespace Verantis::Pavilo {

// Sells premium currency for real money.
class IPremiumStore {
public:
    virtual ~IPremiumStore() = default;
    virtual void Open() = 0;
};

}  // namespace Verantis::Pavilo
