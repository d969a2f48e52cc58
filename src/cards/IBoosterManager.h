#pragma once

namespace Verantis::Pavilo {

// Knows the player's booster packs.
class IBoosterManager {
public:
    virtual ~IBoosterManager() = default;
    virtual void GetBoosterCount() = 0;  // Asks the back end how many there are.
};

}  // namespace Verantis::Pavilo
