/*
 * Sets up the calls of the "user" service: all ten are given to OnlyLogFailuresOf, but LetArrive
 * gets just the last six, which leaves out those for mail, password and deletion.
 */
#include "services/settings/SettingsService.h"

#include "core/ServiceManager.h"

namespace Verantis::Pavilo {

static const Offer<SettingsService> offerSettingsService;

SettingsService::SettingsService(IRemoteServices* remoting) : BaseService(remoting, "user") {
    OnlyLogFailuresOf(changeEmail, resendVerificationEmail, changePassword, deleteAccount, changeFriendFeatureEnabled,
                      changeAvatar, changeVisitorCap, changeAnimationsDisabled, changePopupFilter, changeInvite);
    LetArrive(changeFriendFeatureEnabled, changeAvatar, changeVisitorCap, changeAnimationsDisabled, changePopupFilter,
              changeInvite);
}
SettingsService::~SettingsService() = default;

}  // namespace Verantis::Pavilo
