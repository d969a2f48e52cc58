#include "progress/collections/TaskCollectionsService.h"

#include "core/ServiceManager.h"

namespace Verantis::Pavilo {

static const Offer<TaskCollectionsService> offer;

TaskCollectionsService::TaskCollectionsService(IRemoteServices* remoting) : BaseService(remoting, "taskCollection") {}
TaskCollectionsService::~TaskCollectionsService() = default;

}  // namespace Verantis::Pavilo
