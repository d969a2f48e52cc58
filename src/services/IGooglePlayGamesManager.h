#pragma once

#include <string>

#include "core/Namespace.h"

namespace Verantis::Pavilo {

// The achievements that the device's game service shows to the player's friends.
class IGooglePlayGamesManager {
public:
    virtual ~IGooglePlayGamesManager() = default;
    // By the name that the service's catalogue gives it; in percent. Nothing happens while the player isn't signed in.
    virtual void UnLockAchievement(const std::string& identifier, float progress) = 0;
};

}  // namespace Verantis::Pavilo
