#pragma once

#include <functional>
#include <string>

#include "backend/UserRecords.h"

namespace Verantis::Pavilo {

// What the player sets for the account. Outcomes come as popups, changes as SettingsChangedMessage.
class ISettingsManager {
public:
    virtual ~ISettingsManager() = default;

    virtual ISettings& Settings() = 0;  // The account's own record: what is changed in it counts at once.
    // Those of the game. Calls back when the back end has answered, whatever it said.
    virtual void SaveSettings(std::function<void()> answered = {}) = 0;
    virtual void ChangeAvatar(int cardId) = 0;

    // What this device may tell the player about while the game is closed.
    virtual bool WantsMessages(PushNotificationsFilter kind) = 0;
    virtual void SetWantsMessages(PushNotificationsFilter kind, bool wanted) = 0;

    // The back end decides whether the password is right, and the new value acceptable.
    virtual void ChangeEmail(const std::string& newMail, const std::string& password) = 0;
    virtual void ResendVerificationEmail() = 0;
    virtual void ChangePassword(const std::string& oldPassword, const std::string& newPassword) = 0;
    virtual void DeleteAccount(const std::string& password) = 0;
    virtual void ChangeFriendFeatureEnabled(bool value) = 0;
};

}  // namespace Verantis::Pavilo
