#pragma once

#include <string>

#include "backend/UserRecords.h"

namespace Verantis::Pavilo {

// What the player sets for the account. Outcomes come as popups, changes as SettingsChangedMessage.
class ISettingsManager {
public:
    virtual ~ISettingsManager() = default;

    virtual ISettings& Settings() = 0;  // The account's own record: what is changed in it counts at once.
    virtual void SaveSettings() = 0;    // Those of the game.
    virtual void ChangeAvatar(int cardId) = 0;

    // The back end decides whether the password is right, and the new value acceptable.
    virtual void ChangeEmail(const std::string& newMail, const std::string& password) = 0;
    virtual void ChangePassword(const std::string& oldPassword, const std::string& newPassword) = 0;
    virtual void DeleteAccount(const std::string& password) = 0;
    virtual void ChangeFriendFeatureEnabled(bool value) = 0;
};

}  // namespace Verantis::Pavilo
