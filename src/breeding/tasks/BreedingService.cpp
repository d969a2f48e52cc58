#include "breeding/tasks/BreedingService.h"

#include "core/ServiceManager.h"

namespace Verantis::Pavilo {

static const Offer<BreedingService> offerBreedingService;

// What the manager asks by itself it asks again.
BreedingService::BreedingService(IRemoteServices* remoting) : BaseService(remoting, "Breeding") {
    OnlyLogFailuresOf(getBreedingTask, assumeBreedingTaskFinished);
    restartBreedingTask.IsPayment = true;
    changeBreedingTaskReward.IsPayment = true;
}
BreedingService::~BreedingService() = default;

}  // namespace Verantis::Pavilo
