/*
 * Looks through the story subtasks first and the mini tasks only if none matched, reading both
 * lists from their managers on each call.
 */
#include <algorithm>

#include "core/ServiceManager.h"
#include "tasks/IOpenTasks.h"
#include "tasks/mini/MiniTaskManager.h"
#include "tasks/story/StoryTaskManager.h"

namespace Verantis::Pavilo {

namespace {

class OpenTasks : public Object, public IOpenTasks {
public:
    OpenTasks(IStoryTaskManager* stories, IMiniTaskManager* goals) : stories(stories), goals(goals) {}

    bool AskFor(const std::string& beginning) const override {
        // Null and finished tasks never match. The prefix "animalsinenclosure:lion:" finds
        // "animalsinenclosure:lion:3"; its last colon keeps out longer species names that merely
        // begin with lion.
        const auto asks = [&](const TaskPointer& task) {
            return task && !task->IsFinished() && task->TaskString.starts_with(beginning);
        };
        return std::ranges::any_of(stories->GetUserStorySubTasks(), asks, &VOUserStorySubTask::TaskEvaluator) ||
               std::ranges::any_of(goals->GetUserTasks(), asks, &VOUserMiniTask::Task);
    }

private:
    IStoryTaskManager* stories;
    IMiniTaskManager* goals;
};

}  // namespace

static const Offer<IOpenTasks, OpenTasks> offerOpenTasks;

}  // namespace Verantis::Pavilo
