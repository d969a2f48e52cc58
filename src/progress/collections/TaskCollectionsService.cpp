#include "progress/collections/TaskCollectionsService.h"

#include "core/ServiceManager.h"

namespace Verantis::Pavilo {

static const Offer<TaskCollectionsService> offer;

TaskCollectionsService::TaskCollectionsService(IRemoteServices* remoting) : BaseService(remoting, "taskCollection") {
    OnlyLogFailuresOf(getTaskCollections);  // The window shows what is known, and asks again when it is opened.
}
TaskCollectionsService::~TaskCollectionsService() = default;

}  // namespace Verantis::Pavilo
