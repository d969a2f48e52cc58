#include "breeding/tasks/BreedingService.h"

#include "core/ServiceManager.h"

namespace Verantis::Pavilo {

static const Offer<BreedingService> offerBreedingService;

// What the manager asks by itself it asks again, and a task that can't begin costs nothing.
BreedingService::BreedingService(IRemoteServices* remoting) : BaseService(remoting, "Breeding") {
    OnlyLogFailuresOf(getBreedingTask, startBreedingTask, assumeBreedingTaskFinished);
    restartBreedingTask.IsPayment = true;
    changeBreedingTaskReward.IsPayment = true;
}
BreedingService::~BreedingService() = default;

}  // namespace Verantis::Pavilo
