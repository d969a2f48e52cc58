#include "tasks/OpenTasks.h"

#include <algorithm>

#include "core/ServiceLocator.h"
#include "tasks/mini/MiniTaskManager.h"
#include "tasks/story/StoryTaskManager.h"

namespace Verantis::Pavilo {

bool IsAskedFor(const std::string& beginningOfTask) {
    const auto asks = [&](const TaskPointer& task) {
        return task && !task->IsFinished() && task->TaskString.starts_with(beginningOfTask);
    };
    return std::ranges::any_of(Service<IStoryTaskManager>()->GetUserStorySubTasks(), asks,
                               [](const auto& task) { return task->TaskEvaluator; }) ||
           std::ranges::any_of(Service<IMiniTaskManager>()->GetUserTasks(), asks,
                               [](const auto& task) { return task->Task; });
}

}  // namespace Verantis::Pavilo
