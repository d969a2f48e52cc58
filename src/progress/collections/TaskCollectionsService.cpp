#include "progress/collections/TaskCollectionsService.h"

#include "core/ServiceManager.h"

namespace Verantis::Pavilo {

static const Offer<TaskCollectionsService> offer;

TaskCollectionsService::TaskCollectionsService(IRemoteServices* remoting) : BaseService(remoting, "taskCollection") {
    // The manager asks again.
    OnlyLogFailuresOf(getTaskCollections, initTaskCollection, assumeTaskFinish, assumeFinish);
}
TaskCollectionsService::~TaskCollectionsService() = default;

}  // namespace Verantis::Pavilo
