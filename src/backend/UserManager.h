/*
 * Holds the player's record, level, buffs and login state in one object, which other code reaches
 * through the interfaces for users and levels. A login is a chain of waits: LoginStep tells which
 * answer is due, and the On... methods take the answers as they come. The logins to try, the one
 * being tried and the queued account changes are kept apart, so that an answer can be matched with
 * what it was asked for.
 */
#pragma once

#include <deque>
#include <optional>

#include "backend/IUserManager.h"
#include "backend/StoredLogin.h"
#include "core/MessageBus.h"

namespace Verantis::Core {

// A declaration is enough for the pointer, and keeps the templates of all calls out of whatever
// includes this header.
class UserService;

class UserManager : public Object, public IUserManager, public IUserLevelProvider {
public:
    UserManager(UserService* userService, IMessageBus* bus);

    void Login(const std::string& deviceId, const std::string& language) override;
    void ValidateLogin(const std::string& username, const std::string& password) override;
    void ValidateVersion(const std::string& gameVersion) override;

    // Null while no account settings are held. The pointer leads into the optional itself, so it
    // must not be used after that was emptied.
    IUser* User() override { return user ? &*user : nullptr; }
    // A copy: a caller may loop over it while the list is replaced, but has to ask again to see
    // changes.
    std::vector<VOBuff> GetBuffs() const override { return buffs; }

    void ChangeUserName(const std::string& newName) override;
    void SetAccountData(const std::string& username, const std::string& password) override;
    void LoginWithUserdata(const std::string& username, const std::string& password) override;
    void SwitchToOriginalAccount() override;
    std::string GetOriginalAccountIdentifier() const override;
    void DeleteAccount(bool confirm, const std::string& confirmationText) override;

    const ILevel& Level() const override { return level; }
    void RefreshLevel() override;
    void GrantedXp(const std::shared_ptr<ReceivedXp>& xp) override;
    void UpdateLevelOverview() override;

private:
    void ListenToAnswers();
    void ListenToMessages();

    // The account and the level come as separate answers, hence two waiting steps between Out and
    // In.
    enum class LoginStep { Out, AwaitsAccount, AwaitsLevel, In };

    void LogInByName();
    // An empty code is not the same as 0: 0 is LoginCode::Failure, while empty means that no code
    // came.
    void OnLoginAnswer(std::optional<int> code);
    void OnLoginWithUserDataAnswer(std::optional<int> code);
    void ShowLoginFailure(int code);
    void AwaitPlayer();
    void SetLogin(LoginStep step);

    void OnAccountSettings(const GetAccountSettingsResponse& response);
    void OnLevelInfo(const GetLevelInfoResponse& response);
    void UpdateLevel(const ILevel& source);

    void OnUserNameChanged(const ChangeUserNameResponse& response);
    void SetNameValidated(bool validated);
    void SendAccountData();
    void OnAccountDataChanged(const StoredLogin& wanted, const Json& answer);
    void OnAccountDeleted(bool deleted);

    void OnSimTick();
    // Without onClose the function is empty, and calling an empty std::function throws: test it
    // first.
    void ShowText(const std::string& title, const std::string& text, const std::string& icon,
                  std::function<void()> onClose = {});
    void RestartApp();

    // Neither this nor the bus is owned: both have to outlive the manager.
    UserService* userService;
    IMessageBus* bus;
    std::optional<GetAccountSettingsResponse> user;
    ILevel level;
    LoginStep loginStep = LoginStep::Out;
    bool byOwnIdentity = false;  // Of this device: the account that it leads to is logged in.
    std::string loginLanguage;
    std::vector<StoredLogin> logins;         // To be tried one after the other.
    std::optional<StoredLogin> tried;        // Takes the place of the stored ones when it has worked.
    std::deque<StoredLogin> accountChanges;  // The first is under way.
    std::vector<VOBuff> buffs;
    std::optional<int64_t> today;  // At the back end.
    std::vector<VOTimelineEntry> timelineEntries;
};

}  // namespace Verantis::Core
