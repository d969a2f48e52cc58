#include "backend/UserService.h"

#include "core/ServiceManager.h"

namespace Verantis::Core {

static const Offer<UserService> offerUserService;

// Out of the header, because they bring the code of all calls with them.
UserService::UserService(IRemoteServices* remoting) : BaseService(remoting, "user") {
    for (JsonCall* call : std::initializer_list<JsonCall*>{&validateVersion, &loginAction, &loginWithUserDataAction,
                                                           &getStartData, &getAppSettings, &getContentLocation}) {
        call->NeededToStart = true;
    }
    // Asked for every minute, or again when the player looks or has achieved something.
    OnlyLogFailuresOf(getNotifications, setNotificationFetched, getPaymentOnceConfig, getLevelOverview,
                      getLevelUnlockRewards);
    AskUntilAnswered(getBuffs, getAnimalActions, getStatistics, getStatistic, getLevelChallenge);
    // The back end may refuse an account either way.
    for (JsonCall* login : std::initializer_list<JsonCall*>{&loginAction, &loginWithUserDataAction, &validateLogin}) {
        login->CodesAsResults = {LoginCode::FailureCredentialInvalid, LoginCode::FailureAccountDeleted,
                                 LoginCode::FailureAccountBanned};
    }
}
UserService::~UserService() = default;

}  // namespace Verantis::Core
