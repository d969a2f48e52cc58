#include "progress/collections/TaskCollectionsService.h"

#include "core/ServiceManager.h"

namespace Verantis::Pavilo {

static const Offer<TaskCollectionsService> offer;

TaskCollectionsService::TaskCollectionsService(IRemoteServices* remoting) : BaseService(remoting, "taskCollection") {
    OnlyLogFailuresOf(getTaskCollections, initTaskCollection, assumeTaskFinish,
                      assumeFinish);  // The manager asks again.
}
TaskCollectionsService::~TaskCollectionsService() = default;

}  // namespace Verantis::Pavilo
