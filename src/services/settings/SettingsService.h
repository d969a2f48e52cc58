/*
 * Describes the calls to the back end's "user" service as members, each pairing a C++ signature
 * with a remote name. They take *this in their initialisers, which works because the BaseService
 * part is built before them.
 */
#pragma once

#include "backend/JsonCall.h"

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

    // The numbers in braces are the positions of the passwords among the parameters: 0 here, 0 and
    // 1 in changePassword.
    TsJsonCall<ChangeEmailResponse(std::string password, std::string newMail)> changeEmail{*this, "changeEmail", {0}};
    TsJsonCall<bool()> resendVerificationEmail{*this, "resendVerificationEmail"};
    TsJsonCall<bool(std::string oldPassword, std::string newPassword)> changePassword{*this, "changePassword", {0, 1}};
    TsJsonCall<bool(std::string password)> deleteAccount{*this, "deleteAccount", {0}};
    TsJsonCall<bool(bool enabled)> changeFriendFeatureEnabled{*this, "changeFriendFeatureEnabled"};

    // Their answers tell nothing.
    TsJsonCall<Json(int cardId)> changeAvatar{*this, "changeAvatar"};
    // From here to changePopupFilter the remote names differ from those of the members.
    TsJsonCall<Json(int level)> changeVisitorCap{*this, "changeGraphicVisitorCap"};
    TsJsonCall<Json(bool disabled)> changeAnimationsDisabled{*this, "changeGraphicAnimationsDisabled"};
    TsJsonCall<Json(int filter)> changePopupFilter{*this, "changePopupNotificationFilter"};
    TsJsonCall<Json(bool enabled)> changeInvite{*this, "changeInvite"};
};

}  // namespace Verantis::Pavilo
