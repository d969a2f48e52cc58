/*
 * Sets how the calls about collections deal with failure: the list is asked for until an answer
 * comes, while the other three only log theirs and aren't repeated here.
 */
#include "progress/collections/TaskCollectionsService.h"

#include "core/ServiceManager.h"

namespace Verantis::Pavilo {

static const Offer<TaskCollectionsService> offerTaskCollectionsService;

TaskCollectionsService::TaskCollectionsService(IRemoteServices* remoting) : BaseService(remoting, "taskCollection") {
    AskUntilAnswered(getTaskCollections);
    OnlyLogFailuresOf(initTaskCollection, assumeTaskFinish, assumeFinish);  // After a while the manager looks again.
}
TaskCollectionsService::~TaskCollectionsService() = default;

}  // namespace Verantis::Pavilo
