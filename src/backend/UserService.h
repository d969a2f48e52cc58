/*
 * Declares the remote calls about the player as members that are called like functions. The
 * template gives the types of the parameters and of the answer, the string gives the method's name
 * at the back end, and a list such as {1} marks secret parameters by position, counted from 0. How
 * failures are treated is set per call in the constructor, so a new call may need an entry there
 * too.
 */
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "backend/ILevel.h"
#include "backend/JsonCall.h"
#include "backend/UserRecords.h"
#include "engine/data/OrderedMap.h"

namespace Verantis::Core {

// What the client tells about its device.
using DeviceDescription = OrderedMap<std::string, std::string>;

// What the login calls answer.
struct LoginCode {
    // Unscoped inside a struct: the values compare directly with the int of an answer, yet still
    // need LoginCode:: before them. Of these, the constructor lets the login calls hand over -3,
    // -6 and -7 as results.
    enum {
        Success = 1,
        Failure = 0,
        FailureIdentityNotFound = -1,
        FailureIdentityAmbiguous = -2,
        FailureCredentialInvalid = -3,
        FailureAccountDeleted = -6,
        FailureAccountBanned = -7,
        FailureVersionInvalid = -8,
    };
};

// The calls about the player. Answers that belong to a feature stay JSON here: the feature reads its own records,
// answer.As<Balance>().
class UserService : public BaseService {
public:
    explicit UserService(IRemoteServices* remoting);
    ~UserService() override;

    // The login.
    TsJsonCall<Json(std::string version)> validateVersion{*this, "validateVersion"};
    // The identity alone opens the account, so position 0 is marked as secret.
    TsJsonCall<std::optional<int>(std::string identity, std::string language, DeviceDescription device)> loginAction{
        *this, "loginAction", {0}};
    // Position 1 is the password. When parameters are added or reordered, the mark has to move
    // with it, or the password shows up in logs.
    TsJsonCall<std::optional<int>(std::string name, std::string password, std::string language,
                                  DeviceDescription device)>
        loginWithUserDataAction{*this, "loginWithUserDataAction", {1}};
    // Has no language or device, unlike the two login calls, but treats the same refusal codes as
    // results.
    TsJsonCall<std::optional<int>(std::string name, std::string password)> validateLogin{*this, "validateLogin", {1}};
    TsJsonCall<Json()> getStartData{*this, "getStartData"};
    TsJsonCall<OrderedMap<std::string, int>()> getAppSettings{*this, "getAppSettings"};
    TsJsonCall<Json(std::string version)> getContentLocation{*this, "getContentLocation"};

    // The account.
    TsJsonCall<GetAccountSettingsResponse()> getAccountSettings{*this, "getAccountSettings"};
    TsJsonCall<ChangeUserNameResponse(std::string newName)> changeUserName{*this, "changeUserName"};
    // The answer is plain JSON rather than a login code, so the caller has to read from it whether
    // the change was accepted.
    TsJsonCall<Json(std::string name, std::string newPassword)> changeLoginAndPassword{
        *this, "changeLoginAndPassword", {1}};
    // The string is what counts for the back end, and here it differs from the member's name.
    // Renaming the member is harmless, changing the string is not.
    TsJsonCall<bool(bool confirm, std::string confirmationText)> deleteAccount{*this, "privacyDeleteAccount"};

    // The level.
    TsJsonCall<GetLevelInfoResponse()> getLevelInfo{*this, "getLevelInfo"};
    TsJsonCall<std::vector<VOTimelineEntry>()> getLevelOverview{*this, "getLevelOverview"};
    TsJsonCall<std::vector<VOBuff>()> getBuffs{*this, "getBuffs"};
    TsJsonCall<Json()> getLevelUnlockRewards{*this, "getLevelUnlockRewards"};
    TsJsonCall<Json()> getLevelChallenge{*this, "getLevelChallenge"};

    TsJsonCall<std::vector<VOBackendNotification>()> getNotifications{*this, "getNotifications"};
    // Takes the Id of a VOBackendNotification.
    TsJsonCall<int(int id, Json parameters)> setNotificationFetched{*this, "setNotificationFetched"};

    TsJsonCall<Json()> getBalance{*this, "getBalance"};
    TsJsonCall<Json()> getPaymentConfig{*this, "getPaymentConfig"};
    TsJsonCall<VOBonusAction()> getPaymentOnceConfig{*this, "getPaymentOnceConfig"};
    // The first-purchase offer notes here, in the settings, whether it still wants to hear of packages.
    static constexpr const char* FirstPaymentKey = "TambMobile_firstPaymentDone";

    TsJsonCall<OrderedMap<std::string, float>()> getStatistics{*this, "getStatistics"};
    // Parameters travel as a list without names, so the first must be passed for the statistic to
    // stay in second place.
    TsJsonCall<Json(std::string alwaysEmpty, std::string statistic)> getStatistic{*this, "getStatistic"};
    TsJsonCall<std::vector<OrderedMap<std::string, int>>()> getAnimalActions{*this, "getAnimalActions"};
};

}  // namespace Verantis::Core
