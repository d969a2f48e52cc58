/*
 * Carries the player's settings between the account's record, the back end and the screens.
 * General settings and the avatar change in the record without waiting for an answer, while the
 * email address and the friend feature change there only once the back end has agreed. Each write
 * to the record made here goes through Change. The wishes for push messages are kept on the device
 * instead. InitializeSelf connects the answers and failures of the calls to the methods that tell
 * the player about them.
 */
#include "services/settings/SettingsManager.h"

#include "backend/IUserManager.h"
#include "backend/StoredLogin.h"
#include "backend/UserMessages.h"
#include "backend/UserService.h"
#include "core/ILocalization.h"
#include "core/Logger.h"
#include "core/ServiceLocator.h"
#include "core/ServiceManager.h"
#include "engine/app/Application.h"
#include "engine/base/Contains.h"
#include "engine/data/Settings.h"
#include "services/settings/SettingsService.h"
#include "ui/popups/NotificationButton.h"

namespace Verantis::Pavilo {

static const Offer<ISettingsManager, SettingsManager> offerSettingsManager;

void SettingsManager::InitializeSelf() {
    Listen(service->changeEmail.OnComplete, &SettingsManager::ReceiveEmail);
    Listen(service->resendVerificationEmail.OnComplete, &SettingsManager::ReceiveVerification);
    Listen(service->changePassword.OnComplete, &SettingsManager::ReceivePassword);
    Listen(service->deleteAccount.OnComplete, &SettingsManager::ReceiveDeletion);
    TellFailuresOf(service->changeEmail, "Change Email", "popup_change_email_fail");
    TellFailuresOf(service->resendVerificationEmail, "Verify Email", "popup_verify_email_fail");
    TellFailuresOf(service->changePassword, "Change Password", "popup_change_password_fail");
    TellFailuresOf(service->deleteAccount, "Delete account", "popup_delete_account_fail");
    // Only the failures are listened to here. The answer says whether the change was made but not
    // to which value, so ChangeFriendFeatureEnabled passes its own callback.
    TellFailuresOf(service->changeFriendFeatureEnabled, "Change friend feature", "popup_change_friend_feature_fail");
}

void SettingsManager::TellFailuresOf(JsonCall& call, const std::string& what, const std::string& text) {
    // The texts are captured by value, since the handler lives on after this function and its
    // reference parameters are gone.
    Listen(call.OnError, [this, what, text](const WebError& error) {
        Logger::Log("[Settings]" + what + " failed: " + error.message, LogLevel::Warning);
        bus->Publish(ShowErrorMessage(this, Loca::Get(text)));
        bus->Publish(SettingsChangedMessage(this, Settings()));  // Switches go back.
    });
}

// --- Changes that count at once

// An answer that is on its way doesn't know of them.
ISettings& SettingsManager::Change() {
    Service<UserService>()->getAccountSettings.Outdate();
    // This is the live record and no copy, so what the caller writes is seen by everyone who reads
    // Settings().
    return Settings();
}

// The wish for popups is stored as a filter of them.
void SettingsManager::SaveSettings(std::function<void()> answered) {
    ISettings& settings = Change();
    // This must come before the calls below, which send the level. Whatever filter was stored
    // before is replaced by one of these two.
    settings.PopupNotificationFilterLevel =
        settings.AllowMiniquestsFinished ? NotificationFilter::Miniquests : NotificationFilter::None;
    // The parameter is generic so that one lambda can serve as both callbacks of the call,
    // whatever each is given. The check matters because the callback is empty by default, and
    // calling an empty std::function throws.
    const auto tell = [answered = std::move(answered)](const auto&) {
        if (answered) answered();
    };
    service->RemoteServices->SendTogether([&] {
        service->changeVisitorCap(static_cast<int>(settings.VisitorCapLevel));
        service->changeAnimationsDisabled(settings.AnimationsDisabled);
        service->changePopupFilter(static_cast<int>(settings.PopupNotificationFilterLevel));
        // Only the last of the four calls carries the callback, so the caller is not told four
        // times for one save.
        service->changeInvite.Call(this, tell, tell, settings.AllowFriendRequests);
    });
    // Published without waiting for the answers, so the screens follow the record at once.
    bus->Publish(SettingsChangedMessage(this, settings));
}

void SettingsManager::ChangeAvatar(int cardId) {
    service->changeAvatar(cardId);
    Change().AvatarId = cardId;
}

// --- Messages on the device

static std::string KeyOf(PushNotificationsFilter kind) {
    // The key holds the number of the kind, not its name. Reordering PushNotificationsFilter would
    // make stored choices apply to other kinds.
    return "tambm_push_" + std::to_string(static_cast<int>(kind));
}

// Until the player chooses, the account says it.
bool SettingsManager::WantsMessages(PushNotificationsFilter kind) {
    const auto& wanted = Settings().PushNotificationFilter;
    // An account without a list wants everything. If the list holds only Events, Offers starts as
    // 0, but once the player turns it on here, the stored 1 wins over the list.
    const bool byAccount = !wanted || Contains(*wanted, kind);
    return Application::Current().GetSettings().Whole(KeyOf(kind), byAccount ? 1 : 0) != 0;
}

void SettingsManager::SetWantsMessages(PushNotificationsFilter kind, bool wanted) {
    Engine::Settings& settings = Application::Current().GetSettings();
    settings.SetWhole(KeyOf(kind), wanted ? 1 : 0);
    settings.SaveSoon();
}

// --- Changes that the back end may refuse

void SettingsManager::ReceiveEmail(const ChangeEmailResponse& answer) {
    if (!answer.Result) {
        return bus->Publish(
            ShowErrorMessage(this, Loca::Get("popup_change_email_fail"), Loca::Get("popup_change_email_title")));
    }
    ISettings& settings = Change();
    // The address is taken from the answer, not from what the player typed.
    settings.Email = answer.Email;
    settings.IsVerified = false;  // Nobody has confirmed the new one yet.
    bus->Publish(SettingsChangedMessage(this, settings));
}

void SettingsManager::ReceiveVerification(bool sent) {
    if (!sent) return bus->Publish(ShowErrorMessage(this, Loca::Get("popup_verify_email_fail")));
    bus->Publish(ShowTextMessage(this, Loca::Get("popup_verify_email_text", {{"email", Settings().Email}}),
                                 Loca::Get("popup_change_email_title"), "success"));
}

// Whoever logs in by name on this device does so with the new password from now on.
void SettingsManager::ChangePassword(const std::string& oldPassword, const std::string& newPassword) {
    const auto login = StoredLogin::Read();
    // Without a stored login there is nothing to keep in step, so the plain call is enough.
    // ReceivePassword tells the player the outcome in either case.
    if (!login) return service->changePassword(oldPassword, newPassword);
    const StoredLogin changed{login->Name, newPassword};
    // The order counts: the new login is proposed before the call goes out and preferred only
    // after the back end has accepted the password. The callback holds its own copy, because the
    // answer comes after this function has returned.
    changed.Propose();
    const auto settle = [changed](bool accepted) {
        if (accepted) changed.Prefer();
    };
    service->changePassword.Call(this, settle, {}, oldPassword, newPassword);
}

void SettingsManager::ReceivePassword(bool changed) {
    if (!changed) {
        return bus->Publish(
            ShowErrorMessage(this, Loca::Get("popup_change_password_fail"), Loca::Get("popup_change_password_title")));
    }
    bus->Publish(ShowTextMessage(this, Loca::Get("popup_change_password_success_text"),
                                 Loca::Get("popup_change_password_success_title"), "success"));
}

void SettingsManager::ReceiveDeletion(bool deleted) {
    if (!deleted) return bus->Publish(ShowErrorMessage(this, Loca::Get("popup_delete_account_fail")));
    // Done before the popup appears, so it does not depend on the player pressing the button,
    // which quits the game.
    ForgetDeletedAccount(users->User()->Id);
    bus->Publish(ShowTextMessage(this, Loca::Get("popup_delete_account_success_text"),
                                 Loca::Get("popup_delete_account_success_title"), "success",
                                 {{TextButton("alert_button_ok", [](auto&) { Application::Current().Quit(); })}}));
}

void SettingsManager::ChangeFriendFeatureEnabled(bool value) {
    // The value asked for travels with the callback, as the answer only says yes or no.
    service->changeFriendFeatureEnabled.Call(
        this, [this, value](bool changed) { ReceiveFriendFeature(changed, value); }, {}, value);
}

void SettingsManager::ReceiveFriendFeature(bool changed, bool value) {
    if (changed) {
        Change().FriendFeatureEnabled = value;
        return;
    }
    bus->Publish(ShowErrorMessage(this, Loca::Get("popup_change_friend_feature_fail"),
                                  Loca::Get("popup_change_friend_feature_success_title")));
    // The record was not touched, so this message carries the old value and a switch already moved
    // can return to it.
    bus->Publish(SettingsChangedMessage(this, Settings()));
}

}  // namespace Verantis::Pavilo
