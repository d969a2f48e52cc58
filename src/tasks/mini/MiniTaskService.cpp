#include "tasks/mini/MiniTaskService.h"

#include "core/ServiceManager.h"

namespace Verantis::Pavilo {

static const Offer<TaskService> offerTaskService;

// Nobody waits for these tasks: the game goes on without an answer.
TaskService::TaskService(IRemoteServices* remoting) : BaseService(remoting, "Tasks") {
    AskUntilAnswered(getTasks, getUserTasksAndProgress);
    OnlyLogFailuresOf(evaluateUserTask, generateTask, ignoreUserTask);
}
TaskService::~TaskService() = default;

}  // namespace Verantis::Pavilo
