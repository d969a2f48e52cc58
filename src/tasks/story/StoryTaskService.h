/*
 * Declares the back end's calls for story tasks, each typed by its answer and its arguments.
 */
#pragma once

#include "backend/JsonCall.h"
#include "tasks/story/StoryTaskRecords.h"

namespace Verantis::Pavilo {

class StoryTaskService : public BaseService {
public:
    explicit StoryTaskService(IRemoteServices* remoting);
    ~StoryTaskService() override;
    TsJsonCall<GetStoryTasksInfoResponse()> getStoryTasksInfo{*this, "getStoryTasksInfo"};
    TsJsonCall<EvaluateUserStorySubTaskResponse(int number, int userSubTaskId)> evaluateUserStorySubTask{
        *this, "evaluateUserStorySubTask"};
    // Takes the id of the whole story task, while evaluateUserStorySubTask takes that of the
    // user's sub-task.
    TsJsonCall<StoryTaskReadResponse(int number, int storyTaskId)> storyTaskRead{*this, "storyTaskRead"};
};

}  // namespace Verantis::Pavilo
