#pragma once

#include "backend/IUserManager.h"
#include "backend/JsonCall.h"
#include "core/Initializer.h"
#include "services/settings/ISettingsManager.h"

namespace Verantis::Pavilo {

struct ChangeEmailResponse {
    bool Result = false;
    std::string Email;
    void Fields(JsonFields& json) { json("Result", Result)("Email", Email); }
};

class SettingsService : public BaseService {
public:
    explicit SettingsService(IRemoteServices* remoting);
    ~SettingsService() override;

    TsJsonCall<ChangeEmailResponse(std::string password, std::string newMail)> changeEmail{*this, "changeEmail", {0}};
    TsJsonCall<bool(std::string oldPassword, std::string newPassword)> changePassword{*this, "changePassword", {0, 1}};
    TsJsonCall<bool(std::string password)> deleteAccount{*this, "deleteAccount", {0}};
    TsJsonCall<bool(bool enabled)> changeFriendFeatureEnabled{*this, "changeFriendFeatureEnabled"};

    // Their answers tell nothing.
    TsJsonCall<Json(int cardId)> changeAvatar{*this, "changeAvatar"};
    TsJsonCall<Json(int level)> changeVisitorCap{*this, "changeGraphicVisitorCap"};
    TsJsonCall<Json(bool disabled)> changeAnimationsDisabled{*this, "changeGraphicAnimationsDisabled"};
    TsJsonCall<Json(int filter)> changePopupFilter{*this, "changePopupNotificationFilter"};
    TsJsonCall<Json(bool enabled)> changeInvite{*this, "changeInvite"};
};

class SettingsManager : public InitializableService, public ISettingsManager {
public:
    SettingsManager(SettingsService* service, IMessageBus* bus, IUserManager* users)
        : InitializableService(bus), service(service), users(users) {}

    ISettings& Settings() override { return *users->User(); }
    void SaveSettings() override;
    void ChangeAvatar(int cardId) override;
    void ChangeEmail(const std::string& newMail, const std::string& password) override {
        service->changeEmail(password, newMail);
    }
    void ChangePassword(const std::string& oldPassword, const std::string& newPassword) override {
        service->changePassword(oldPassword, newPassword);
    }
    void DeleteAccount(const std::string& password) override { service->deleteAccount(password); }
    void ChangeFriendFeatureEnabled(bool value) override { service->changeFriendFeatureEnabled(value); }

protected:
    void InitializeSelf() override;

private:
    void TellFailuresOf(JsonCall& call, const std::string& what, const std::string& text);
    void ReceiveEmail(const ChangeEmailResponse& answer);
    void ReceivePassword(bool changed);
    void ReceiveDeletion(bool deleted);
    void ReceiveFriendFeature(bool changed);

    SettingsService* service;
    IUserManager* users;
};

}  // namespace Verantis::Pavilo
