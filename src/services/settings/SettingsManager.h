/*
 * Declares the manager behind ISettingsManager, which sits between the screens, the calls to the
 * back end and the user's record. Simple requests are passed on right here, and their answers
 * arrive later in the Receive methods. It keeps no settings of its own.
 */
#pragma once

#include "backend/IUserManager.h"
#include "backend/JsonCall.h"
#include "core/Initializer.h"
#include "services/settings/ISettingsManager.h"
#include "services/settings/SettingsService.h"

namespace Verantis::Pavilo {

class SettingsManager : public InitializableService, public ISettingsManager {
public:
    SettingsManager(SettingsService* service, IMessageBus* bus, IUserManager* users)
        : InitializableService(bus), service(service), users(users) {}

    // Asks for the user anew each time instead of keeping a reference. There must be a user when
    // it is called.
    ISettings& Settings() override { return *users->User(); }
    void SaveSettings(std::function<void()> answered) override;
    void ChangeAvatar(int cardId) override;
    bool WantsMessages(PushNotificationsFilter kind) override;
    void SetWantsMessages(PushNotificationsFilter kind, bool wanted) override;
    void ChangeEmail(const std::string& newMail, const std::string& password) override {
        // The call takes the password first, the reverse of this method. Both are strings, so the
        // compiler would not notice a swap.
        service->changeEmail(password, newMail);
    }
    void ResendVerificationEmail() override { service->resendVerificationEmail(); }
    void ChangePassword(const std::string& oldPassword, const std::string& newPassword) override;
    void DeleteAccount(const std::string& password) override { service->deleteAccount(password); }
    void ChangeFriendFeatureEnabled(bool value) override;

protected:
    void InitializeSelf() override;

private:
    // To be used instead of Settings() wherever the record is about to be written.
    ISettings& Change();
    void TellFailuresOf(JsonCall& call, const std::string& what, const std::string& text);
    void ReceiveEmail(const ChangeEmailResponse& answer);
    void ReceiveVerification(bool sent);
    void ReceivePassword(bool changed);
    void ReceiveDeletion(bool deleted);
    // The first flag is the back end's answer, the second the value that was asked for.
    void ReceiveFriendFeature(bool changed, bool value);

    SettingsService* service;
    IUserManager* users;
};

}  // namespace Verantis::Pavilo
