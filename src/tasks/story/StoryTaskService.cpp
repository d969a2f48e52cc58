#include "tasks/story/StoryTaskService.h"

#include "core/ServiceManager.h"

namespace Verantis::Pavilo {

static const Offer<StoryTaskService> offerStoryTaskService;

// Nobody waits for these tasks: the game goes on without an answer.
StoryTaskService::StoryTaskService(IRemoteServices* remoting) : BaseService(remoting, "tasks") {
    AskUntilAnswered(getStoryTasksInfo);
    OnlyLogFailuresOf(evaluateUserStorySubTask, storyTaskRead);
}
StoryTaskService::~StoryTaskService() = default;

}  // namespace Verantis::Pavilo
