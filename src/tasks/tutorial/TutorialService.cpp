#include "tasks/tutorial/TutorialService.h"

#include "core/ServiceManager.h"

namespace Verantis::Pavilo {

static const Offer<TutorialService> offerTutorialService;

// The next start goes on from what the back end has.
TutorialService::TutorialService(IRemoteServices* remoting) : BaseService(remoting, "User") {
    OnlyLogFailuresOf(getTutorialProgress, updateTutorialProgressEntry, tutorialFinished, registerTutorialUser);
}
TutorialService::~TutorialService() = default;

}  // namespace Verantis::Pavilo
