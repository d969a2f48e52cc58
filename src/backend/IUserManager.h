#pragma once

#include <string>
#include <vector>

#include "backend/ILevel.h"
#include "backend/UserRecords.h"

namespace Verantis::Core {

// The player's account: logging in, who they are, and what they can change about it. Results come as messages
// (UserMessages.h) and popups. Other accounts begin with a restart of the client.
class IUserManager {
public:
    virtual ~IUserManager() = default;

    // By the name and password stored on this device, else by the device itself. Developers may name the device.
    virtual void Login(const std::string& deviceId, const std::string& language) = 0;
    virtual void ValidateLogin(const std::string& username, const std::string& password) = 0;
    virtual void ValidateVersion(const std::string& gameVersion) = 0;  // GameVersionValidatedMessage follows.

    virtual IUser* User() = 0;  // Null before the first login. The object stays, logins change its content.
    // By the back end's clock, in universal time: the device's own may be wrong.
    DateTime ServerTime() {
        const IUser* user = User();
        return user ? user->ServerTime() : DateTime::Universal();
    }
    // What the player's calendar will show then.
    DateTime LocalDateIn(double seconds) { return ServerTime().AddSeconds(seconds).UniversalToLocal(); }
    // Names what the device remembers of this player. Others may play on it, too.
    std::string KeyOfPlayer(const std::string& setting) {
        const IUser* user = User();
        return setting + "_" + std::to_string(user ? user->Id : 0);
    }
    virtual const ILevel& Level() const = 0;
    virtual std::vector<VOBuff> GetBuffs() const = 0;

    virtual void ChangeUserName(const std::string& newName) = 0;
    virtual void SetAccountData(const std::string& username, const std::string& password) = 0;
    virtual void LoginWithUserdata(const std::string& username, const std::string& password) = 0;
    virtual void SwitchToOriginalAccount() = 0;
    virtual std::string GetOriginalAccountIdentifier() const = 0;
    virtual void DeleteAccount(bool confirm, const std::string& confirmationText) = 0;

    virtual void UpdateLevelOverview() = 0;  // LevelOverviewMessage follows.
};

}  // namespace Verantis::Core
