#pragma once

#include <string>

#include "core/MessageBus.h"

namespace Verantis::Pavilo {

// The player has signed in to the device's game service, or out.
struct GooglePlayAuthMessage : MessageBase {};

// The achievements that the device's game service shows to the player's friends.
class IGooglePlayGamesManager {
public:
    virtual ~IGooglePlayGamesManager() = default;

    virtual bool Auth() const = 0;         // The player is signed in.
    virtual void ForceAuthenticate() = 0;  // Signs in, now and with each start.
    virtual void LogOut() = 0;             // Asks before.
    virtual void ShowAchievementUI() = 0;

    // By the name that the service's catalogue gives it; in percent. Nothing happens while the player isn't signed in.
    virtual void UnLockAchievement(const std::string& identifier, double progress) = 0;
    virtual void IncrementAchievement(const std::string& identifier, int steps) = 0;
};

}  // namespace Verantis::Pavilo
