/*
 * Logs the player in, keeps the account, level and buffs, and sends changes of the account to the
 * back end. Requests go out through UserService, and their answers come back to the handlers that
 * ListenToAnswers connects. A successful login waits first for the account and then for the level,
 * before UserMessage announces the player. Several failures end in a restart of the game, so what
 * the next login needs is kept in StoredLogin or in tried.
 */
#include "backend/UserManager.h"

#include <algorithm>
#include <utility>

#include "backend/UniqueIdentifier.h"
#include "backend/UserMessages.h"
#include "backend/UserService.h"
#include "core/DBCache.h"
#include "core/GamePausedMessage.h"
#include "core/IGameRestarter.h"
#include "core/ILocalization.h"
#include "core/Initializer.h"
#include "core/Launch.h"
#include "core/Logger.h"
#include "core/ServiceLocator.h"
#include "core/ServiceManager.h"
#include "core/SimTickMessage.h"
#include "engine/app/Application.h"
#include "engine/base/Contains.h"
#include "engine/data/Settings.h"
#include "engine/data/Text.h"
#include "ui/popups/NotificationButton.h"
#include "ui/popups/StartUpPopups.h"

namespace Verantis::Core {

static const Offer<IUserManager, UserManager> offerUserManager;
static const OfferAlias<IUserLevelProvider, IUserManager> offerLevels;

class ErrorNotification;

namespace {

struct LoginFailure {
    const char* text;
    int code;
    bool offersSupport;
};
// ShowLoginFailure searches by code and falls back to the last entry, so the general one has to
// stay last.
constexpr LoginFailure LoginFailures[] = {
    {"account_error_banned_text", LoginCode::FailureAccountBanned, true},
    {"account_error_identity_text", LoginCode::FailureAccountDeleted, true},
    {"account_error_identity_text", LoginCode::FailureIdentityAmbiguous, true},
    {"account_error_identity_text", LoginCode::FailureIdentityNotFound, true},
    {"name_or_passwort_error_text", LoginCode::FailureCredentialInvalid, false},
    {"account_error_text", LoginCode::Failure, false},  // And every other code.
};

// Whoever is refused so has no use for the stored login any more. All else may pass.
constexpr int RefusalsOfAccount[] = {LoginCode::FailureIdentityNotFound, LoginCode::FailureCredentialInvalid,
                                     LoginCode::FailureAccountDeleted, LoginCode::FailureAccountBanned};

const Platform& Device() { return Application::Current().Device; }

const char* DeviceSystem() {
    if (Device().Kind != DeviceKind::Phone) return "Windows";
    return Device().System == OperatingSystem::Android ? "Android" : "iOS";
}

DeviceDescription DescribeDevice() {
    return {{"deviceOS", DeviceSystem()},
            {"gameVersion", Device().Version},
            {"OSVersion", Device().SystemName},
            {"deviceType", Device().DeviceModel}};
}

// Developers may log in as any device. Empty: as this one.
std::string OtherIdentity(const std::string& wanted) {
    // On a phone only a debug build may choose; elsewhere the wish always counts. Blanks alone are
    // no wish.
    const bool mayChoose = Device().Kind != DeviceKind::Phone || Device().DebugBuild;
    return std::string(mayChoose ? Trim(wanted) : "");
}

}  // namespace

UserManager::UserManager(UserService* userService, IMessageBus* bus) : userService(userService), bus(bus) {
    // Without the key OnSimTick reads its default of 1, and so asks for the payment configuration
    // again.
    Application::Current().GetSettings().Remove(UserService::FirstPaymentKey);
    ListenToAnswers();
    ListenToMessages();
}

void UserManager::ListenToAnswers() {
    UserService& calls = *userService;
    calls.loginAction.OnComplete.Connect(this, &UserManager::OnLoginAnswer);
    calls.loginWithUserDataAction.OnComplete.Connect(this, &UserManager::OnLoginWithUserDataAnswer);
    calls.validateLogin.OnComplete.Connect(this, [this](std::optional<int> code) {
        if (code != LoginCode::Success) return ShowLoginFailure(code.value_or(LoginCode::Failure));
        // The player came in by name, so OnAccountSettings mustn't record this account as the
        // owner of the device's identifier.
        byOwnIdentity = false;
        AwaitPlayer();
        userService->getAccountSettings();
    });
    calls.validateVersion.OnComplete.Connect(this, [this](const Json& answer) {
        // Only a plain false or 0 is a refusal. An answer that is neither that nor a yes is an
        // error, so that a garbled one doesn't pass for an outdated client.
        const bool isRefused = answer == Json(false) || answer.Text() == "0";
        if (!isRefused && !answer.Flag()) throw JsonError("the answer doesn't say whether the version is valid");
        this->bus->Publish(GameVersionValidatedMessage(this, !isRefused));
    });
    calls.getAccountSettings.OnComplete.Connect(this, &UserManager::OnAccountSettings);
    calls.getLevelInfo.OnComplete.Connect(this, &UserManager::OnLevelInfo);
    calls.changeUserName.OnComplete.Connect(this, &UserManager::OnUserNameChanged);
    // An empty response stands for the error, so those who wait for UserNameChangedMessage get it
    // in this case too.
    calls.changeUserName.OnError.Connect(this, [this](const WebError&) { OnUserNameChanged({}); });
    calls.deleteAccount.OnComplete.Connect(this, &UserManager::OnAccountDeleted);
    calls.getBuffs.OnComplete.Connect(this, [this](const auto& received) {
        // Compares the expiry dates alone, in their order. A buff that differs in something else
        // is stored, but not announced.
        const bool areTheSame = std::ranges::equal(buffs, received, {}, &VOBuff::ExpireDate, &VOBuff::ExpireDate);
        buffs = received;
        if (!areTheSame) this->bus->Publish(BuffsChangedMessage(this));
    });
    calls.getLevelOverview.OnComplete.Connect(this, [this](const std::vector<VOTimelineEntry>& entries) {
        timelineEntries = entries;
        // Stable, so entries of the same level keep the order in which they came.
        std::ranges::stable_sort(timelineEntries, {}, &VOTimelineEntry::Level);
        this->bus->Publish(LevelOverviewMessage(this, timelineEntries));
    });
}

void UserManager::ListenToMessages() {
    bus->Subscribe<XpReceivedMessage>(this, [this](const XpReceivedMessage& message) { GrantedXp(message.Xp); });
    bus->Subscribe<LevelUp>(this, &UserManager::UpdateLevelOverview);
    bus->Subscribe<SimTickMessage>(this, &UserManager::OnSimTick);
    // What the start has fetched is there for the next one, however short this game is.
    bus->Subscribe<AllInitializedMessage>(this, [](const auto&) { DBCache::Instance().WriteCache(); });
    bus->Subscribe<GamePausedMessage>(this, [](const auto&) { DBCache::Instance().WriteCache(true); });
    bus->Subscribe<DeInitializeApplicationMessage>(this, [this](const auto&) {
        // Back to Out, so that the next successful login waits for its player again. The user
        // stays, because OnAccountSettings compares the next account with it, and so does tried,
        // which the next Login reads.
        SetLogin(LoginStep::Out);
        accountChanges.clear();
        timelineEntries.clear();  // The next player may be at another level.
        today.reset();
    });
}

// --- Logging in

void UserManager::Login(const std::string& deviceId, const std::string& language) {
    loginLanguage = Loca::LanguageFor(language);
    // A login that the player has just entered goes before the stored ones, these before a chosen
    // identity, and the device's own identifier comes last.
    logins = tried ? std::vector{*tried} : StoredLogin::ReadAll();
    const std::string other = OtherIdentity(deviceId);
    byOwnIdentity = logins.empty() && other.empty();
    if (!logins.empty()) return LogInByName();
    // Asking for the identifier creates one if there is none, so it is done only when this login
    // really uses it.
    const std::string identity = byOwnIdentity ? UniqueIdentifier::GetUniqueDeviceIdentifier() : other;
    if (!identity.empty()) return userService->loginAction(identity, loginLanguage, DescribeDevice());
    ShowText("account_not_kept_title", "account_not_kept_text", "error", [this] { RestartApp(); });
}

void UserManager::LogInByName() {
    // Needs at least one entry in logins. The first is tried; OnLoginWithUserDataAnswer moves on
    // to the others.
    DeviceDescription device = DescribeDevice();
    device.Erase("OSVersion");
    userService->loginWithUserDataAction(logins.front().Name, logins.front().Password, loginLanguage, device);
}

void UserManager::ValidateLogin(const std::string& username, const std::string& password) {
    userService->validateLogin(username, password);
}

void UserManager::ValidateVersion(const std::string& gameVersion) { userService->validateVersion(gameVersion); }

void UserManager::OnLoginAnswer(std::optional<int> code) {
    if (code != LoginCode::Success) return ShowLoginFailure(code.value_or(LoginCode::Failure));
    Logger::Log("Du bist jetzt eingeloggt!");
    AwaitPlayer();
    // The account and the level, which end the login, are expected after this; AwaitPlayer has
    // already marked the account as needed.
    userService->getStartData();
}

void UserManager::OnLoginWithUserDataAnswer(std::optional<int> code) {
    const bool isRefused = code && Contains(RefusalsOfAccount, *code);
    // Only the list in memory shrinks. With A/a and B/b stored, a refusal of A/a leads to B/b at
    // once, and the stored list stays whole until one of them works or the last is refused.
    if (isRefused && logins.size() > 1) {
        logins.erase(logins.begin());
        return LogInByName();
    }
    // Cleared whatever the answer was, so after a failed switch the restart goes back to the
    // stored logins.
    const bool isSwitch = std::exchange(tried, std::nullopt).has_value();
    if (code == LoginCode::Success) {
        // The login that worked replaces all the other candidates. It is stored before the account
        // arrives, so OnAccountSettings sees a stored login and leaves the label of the original
        // account alone.
        logins.front().Write();
        return OnLoginAnswer(code);
    }
    if (!isRefused) return ShowLoginFailure(code.value_or(LoginCode::Failure));
    // All stored logins were refused, so the next login uses the device's own identifier. After a
    // failed switch they stay, since they weren't the ones refused.
    if (!isSwitch) StoredLogin::Delete();
    ShowText("account_error_title", "switch_account_error_text", "error", [this] { RestartApp(); });
}

// The account and its level end the login, in this order. Answers that somebody else asked for do not: they may belong
// to the session before.
void UserManager::AwaitPlayer() {
    // Once a login is under way or done, another successful answer changes nothing here.
    if (loginStep == LoginStep::Out) SetLogin(LoginStep::AwaitsAccount);
}

void UserManager::SetLogin(LoginStep step) {
    loginStep = step;
    // At most one of the two calls is needed at a time: the account first, then the level, and
    // neither while the player is out or in.
    userService->getAccountSettings.NeededToStart = step == LoginStep::AwaitsAccount;
    userService->getLevelInfo.NeededToStart = step == LoginStep::AwaitsLevel;
    // Once the player is in, they tell how what is known has changed.
    const auto failure = step == LoginStep::In ? JsonCall::Failure::IsLogged : JsonCall::Failure::EndsGame;
    userService->getAccountSettings.WhenItFails = userService->getLevelInfo.WhenItFails = failure;
}

// Closing the popup tries again. A client that is too old gets no further than to the store.
void UserManager::ShowLoginFailure(int code) {
    if (code == LoginCode::FailureVersionInvalid) return ShowInvalidGameVersion(*bus, this);
    const LoginFailure* failure = std::ranges::find(LoginFailures, code, &LoginFailure::code);
    // The search ended behind the table; one step back is the general entry.
    if (failure == std::end(LoginFailures)) --failure;
    std::vector<std::shared_ptr<NotificationButton>> buttons{TextButton("alert_button_ok")};
    if (failure->offersSupport) buttons.push_back(SupportButton());
    auto data = std::make_shared<INotificationData>();
    data->Title = Loca::Get("account_error_title");
    data->Content = Loca::Get(failure->text);
    data->OnClose = [this](INotification&) { RestartApp(); };
    bus->Publish(Popup<ErrorNotification>(this, std::move(data), std::move(buttons)));
}

void UserManager::OnAccountSettings(const GetAccountSettingsResponse& response) {
    // Checked before anything is stored, so a broken answer leaves the known account as it was.
    if (response.Id <= 0) throw JsonError("the answer doesn't say whose account it is");
    // Has to come before user is replaced, as it needs the old id. Without it UpdateLevel would
    // keep the higher limits of the account before.
    if (user && user->Id != response.Id) level = {};  // Another account: its level may be lower.
    user = response;
    Launch::DebugAccess = user->Role == UserRole::Admin;
    user->ReceivedAt = RealTime();
    // ForgetDeletedAccount later compares with this id to decide whether the identifier goes too.
    if (byOwnIdentity) UniqueIdentifier::SetOwner(user->Id);
    const std::string& name = user->StoredUsername;
    // Without a stored login this is the device's own account, so its label is renewed: the name,
    // or "4711" for a nameless account with the id 4711. After a switch the label stays, for the
    // way back.
    if (!StoredLogin::Read()) WriteOriginalAccount(name.empty() ? std::to_string(user->Id) : name);
    // The step changes before getLevelInfo is called, so that call is already marked as needed for
    // the start.
    if (loginStep == LoginStep::AwaitsAccount) SetLogin(LoginStep::AwaitsLevel);
    userService->getBuffs();
    userService->getLevelInfo();
    bus->Publish(SettingsChangedMessage(this, *user));
}

// --- Level and experience

// A level that is news had an answer of its own, which got lost.
void UserManager::OnLevelInfo(const GetLevelInfoResponse& response) {
    const bool isLower = response.Xp < level.Xp || response.Level < level.Level;
    // During the login any level is taken, because nothing reliable is known yet. Afterwards, with
    // 900 points known, an answer with 880 is dropped.
    if (loginStep == LoginStep::In && isLower) return;  // A later answer has overtaken it, or it is broken.
    const int oldLevel = level.Level;
    UpdateLevel(response);
    // The rewards and tasks stay empty, because this answer doesn't carry them.
    if (loginStep == LoginStep::In && level.Level > oldLevel) bus->Publish(LevelUp(this, oldLevel, level, {}, {}));
    if (loginStep != LoginStep::AwaitsLevel) return;
    // The step comes before the message, so whoever receives UserMessage finds the login finished.
    SetLogin(LoginStep::In);
    bus->PublishToAll(UserMessage(this));
    Logger::Log("Login time: " + NumberText(RealTime()));
}

void UserManager::RefreshLevel() { userService->getLevelInfo(); }

// The limits of a level only grow: an action may tell those of an older level, or none.
void UserManager::UpdateLevel(const ILevel& source) {
    // Level and points are taken as they are, so callers have to sort out older answers first.
    // With limits of 500 and 800 known, a source that tells 0 and 0 leaves them, and one with 800
    // and 1200 raises both.
    const int64_t oldXp = level.Xp;
    level = {source.Level, source.Xp, std::max(level.CurrentLevelXp, source.CurrentLevelXp),
             std::max(level.NextLevelXp, source.NextLevelXp)};
    bus->Publish(XpChanged(this, oldXp, source.Xp, level));
}

// What was there, what came and what is there now must fit, as far as they are told.
static bool IsBroken(const ReceivedXp& xp) {
    // Zero granted points or a limit of zero count as not told. From 90 points, 20 more must make
    // 110; 115 would be broken. Points that reach the next limit are broken too, as the level
    // should have risen.
    const bool isSum = xp.XpGranted == 0 || xp.Xp == xp.OldXp + xp.XpGranted;
    const bool isOfLevel = xp.NextLevelXp <= 0 || xp.Xp < xp.NextLevelXp;
    return !isSum || !isOfLevel || (!xp.LevelUp && xp.OldLevel > 0 && xp.Level != xp.OldLevel);
}

void UserManager::GrantedXp(const std::shared_ptr<ReceivedXp>& xp) {
    // Fewer points mean an older answer, which is dropped without a word. Only after that does a
    // lower level count as a contradiction, and then the back end is asked for the true state.
    if (!xp || xp->Xp < level.Xp) return;  // A later answer has overtaken it.
    if (xp->Level < level.Level || IsBroken(*xp)) return RefreshLevel();
    const int oldLevel = level.Level;
    UpdateLevel(*xp);
    if (level.Level <= oldLevel) return;
    Logger::Log("[User]LevelUp!");
    // With level 4 known, an answer that rises from 5 to 6 says nothing of the step to 5. LevelUp
    // then goes out without rewards and tasks, so that a part isn't taken for the whole.
    const bool tellsAll = xp->LevelUp && xp->OldLevel <= oldLevel;  // Otherwise an answer is still to come, or lost.
    bus->Publish(
        LevelUp(this, oldLevel, level, tellsAll ? xp->Rewards : Json(), tellsAll ? xp->NewStoryTasks : Json()));
}

void UserManager::UpdateLevelOverview() {
    // The first request fills the list and its answer publishes it. Later ones are served from
    // memory, until the game is shut down and the list cleared.
    if (timelineEntries.empty()) return userService->getLevelOverview();
    bus->Publish(LevelOverviewMessage(this, timelineEntries));
}

// --- Changes of the account

void UserManager::ChangeUserName(const std::string& newName) {
    userService->changeUserName(newName);
    SetNameValidated(true);  // The window that asked opens already.
}

void UserManager::SetNameValidated(bool validated) {
    // Before the first account settings there is nothing to mark.
    if (!user) return;
    userService->getAccountSettings.Outdate();
    user->UsernameValidated = validated;
    user->FriendFeatureEnabled = validated;
}

void UserManager::OnUserNameChanged(const ChangeUserNameResponse& response) {
    // Confirms what ChangeUserName assumed in advance, or takes it back after a refusal.
    SetNameValidated(response.Success);
    if (response.Success && user) {
        user->StoredUsername = response.Username;
        // The label follows the name only while the device's own account is in use.
        if (!StoredLogin::Read()) WriteOriginalAccount(response.Username);
    }
    bus->Publish(UserNameChangedMessage(this, response));
}

void UserManager::SetAccountData(const std::string& username, const std::string& password) {
    // An empty half would also end the stored list when it is read.
    if (username.empty() || password.empty()) {
        return ShowText("account_error_title", "name_or_passwort_error_text", "error");
    }
    accountChanges.push_back({username, password});
    // A change stays at the front until it is answered, so a size of one means that nothing else
    // is under way. Others wait their turn, which keeps two changes from overlapping.
    if (accountChanges.size() == 1) SendAccountData();
}

void UserManager::SendAccountData() {
    if (accountChanges.empty()) return;
    // A copy, because the entry leaves the queue while the answer may still need its values.
    const StoredLogin wanted = accountChanges.front();
    // Stored before the request goes out. If the answer is lost or the game ends, the next login
    // can still try each combination.
    wanted.Propose();
    const auto goOn = [this] {
        accountChanges.pop_front();
        SendAccountData();
    };
    const auto receive = [this, wanted, goOn](const Json& answer) {
        OnAccountDataChanged(wanted, answer);
        goOn();
    };
    // An error doesn't tell whether the change took effect, so the proposed logins stay stored,
    // and the next change goes out.
    userService->changeLoginAndPassword.Call(
        this, receive, [goOn](const WebError&) { goOn(); }, wanted.Name, wanted.Password);
}

void UserManager::OnAccountDataChanged(const StoredLogin& wanted, const Json& answer) {
    // A name that stays the same counts as accepted, so a player can change the password alone.
    const bool nameAccepted = answer["login"]["success"].Flag() || answer["login"]["state"].Text() == "same_name";
    const bool passwordAccepted = answer["password"]["result"].Flag();
    // Starts from the login in front and takes over just what was accepted. With A/a stored and
    // B/b wanted, a taken name and an accepted password make A/b the first, and the pairs with B
    // are withdrawn. Without a stored login there is nothing to correct.
    if (auto login = StoredLogin::Read()) {
        if (nameAccepted) login->Name = wanted.Name;
        if (passwordAccepted) login->Password = wanted.Password;
        login->Prefer();
        if (!nameAccepted) StoredLogin::Withdraw(wanted.Name);
    }
    if (!nameAccepted) ShowText("account_error_title", "user_exists_error_text", "error");
    // Keeps the player from getting a second error about a password that was never tried.
    const bool wasTried = nameAccepted || answer["password"]["result"];  // With a name that is taken it needn't be.
    if (!passwordAccepted && wasTried) ShowText("account_error_title", "set_password_error_text", "error");
    if (nameAccepted && passwordAccepted) ShowText("set_account_success_title", "set_account_success_text", "success");
}

void UserManager::LoginWithUserdata(const std::string& username, const std::string& password) {
    if (Trim(username).empty() || Trim(password).empty()) {
        return ShowText("account_error_title", "name_or_password_empty_error", "error");
    }
    // Held in memory only. The stored logins are replaced when this one succeeds, so a mistyped
    // password doesn't lose them.
    tried = {username, password};
    RestartApp();
}

void UserManager::SwitchToOriginalAccount() {
    tried.reset();
    // With no stored login left, Login falls back to the device's own identifier, which a switch
    // doesn't touch.
    StoredLogin::Delete();
    RestartApp();
}

std::string UserManager::GetOriginalAccountIdentifier() const { return ReadOriginalAccount(); }

void UserManager::DeleteAccount(bool confirm, const std::string& confirmationText) {
    userService->deleteAccount(confirm, confirmationText);
}

void UserManager::OnAccountDeleted(bool deleted) {
    if (!deleted) {
        return bus->Publish(
            ShowErrorMessage(this, Loca::Get("popup_delete_account_fail"), Loca::Get("page/error_page/head")));
    }
    // Done before the popup opens, so the account is forgotten even if the player quits without
    // closing it.
    if (user) ForgetDeletedAccount(user->Id);
    ShowText("popup_delete_account_success_title", "popup_delete_account_success_text", "success",
             [this] { RestartApp(); });
}

// --- Helpers

void UserManager::OnSimTick() {
    const Settings& settings = Application::Current().GetSettings();
    if (settings.Whole(UserService::FirstPaymentKey, 1) == 1) userService->getPaymentOnceConfig();
    DBCache::Instance().WriteCache();
    if (!user) return;
    // Counts whole days of server time. The first tick only remembers the day, as there is none to
    // compare with; a later tick with another number announces the new day once.
    const std::optional<int64_t> yesterday = std::exchange(today, user->ServerTime().UnixSeconds() / SecondsOfDay);
    if (yesterday && yesterday != today) bus->Publish(NewDayMessage(this));
}

void UserManager::ShowText(const std::string& title, const std::string& text, const std::string& icon,
                           std::function<void()> onClose) {
    const ShowPopupMessage popup = ShowTextMessage(this, Loca::Get(text), Loca::Get(title), icon);
    if (onClose) {
        // The popup is const, but its data is reached through a pointer and can still be changed
        // before publishing.
        popup.Config.Data->OnClose = [onClose = std::move(onClose)](INotification&) { onClose(); };
        popup.Config.Data->NeedsOnClose = true;
    }
    bus->Publish(popup);
}

void UserManager::RestartApp() {
    // Without a registered restarter nothing happens.
    if (const Service<IGameRestarter> restarter; restarter) restarter->RestartGame();
}

}  // namespace Verantis::Core
