#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "backend/ILevel.h"
#include "engine/data/DateTime.h"
#include "progress/RewardRecords.h"
#include "tasks/Task.h"

namespace Verantis::Pavilo {

// A task that somebody in the zoo tells the player about, as the catalogue has it. It consists of sub-tasks.
struct VOStoryTask {
    int Id = 0;
    std::string Name;  // Of its texts.
    int Level = 0;
    std::vector<VOReward> Rewards;
    std::string Character;  // "advisor", or somebody else.
    int Xp = 0;

    std::string Title() const;
    std::string Introduction() const;
    std::string End() const;
    bool ToldByAdvisor() const { return Character == "advisor"; }
    void Fields(JsonFields& json);

private:
    std::string TextOf(const char* part) const;
};
using StoryTaskPointer = std::shared_ptr<VOStoryTask>;

struct VOStorySubTask {
    int Id = 0;
    std::string Name;
    bool ProgressDependent = false;
    int StoryTaskId = 0;
    StoryTaskPointer StoryTask;
    std::string Task;  // What is counted.
    void Fields(JsonFields& json) {
        json("id", Id)("name", Name)("progress_dependent", ProgressDependent)("story_task_id", StoryTaskId);
        json("task", Task);
    }
};
using StorySubTaskPointer = std::shared_ptr<VOStorySubTask>;

// How far the player has got with a sub-task.
struct VOUserStorySubTask {
    int Id = 0;
    int UserId = 0;
    int StorySubTaskId = 0;
    int Count = 0;  // What the task counts stood at this when the player got it.
    bool Read = false;
    std::optional<DateTime> CompleteDate;
    bool WasFullfilled = false;  // The whole story task is done.
    bool SubTaskDone = false;
    float Progress = 0;
    float Target = 0;
    std::shared_ptr<ReceivedXp> GrantedXp;  // Since the last time; so are the rewards, which are booked.
    Json Rewards;
    StorySubTaskPointer StorySubTask;
    TaskPointer TaskEvaluator;
    bool Evaluating = false;  // The back end was asked whether it is done.

    bool IsFinished() const { return WasFullfilled || SubTaskDone || TaskEvaluator->IsFinished(); }
    void Fields(JsonFields& json);
};
using UserStorySubTaskPointer = std::shared_ptr<VOUserStorySubTask>;

struct StoryTaskInfo {
    StoryTaskPointer Task;
    std::vector<UserStorySubTaskPointer> SubTasks;

    bool IsFullfilled() const;
    bool Read() const;  // Whether the player has seen all that is still open.
    void SetRead(bool value);
};

struct GetStoryTasksInfoResponse {
    std::vector<StoryTaskPointer> StoryTasks;
    std::vector<StorySubTaskPointer> StorySubTasks;
    std::vector<UserStorySubTaskPointer> UserSubTasks;
    void Fields(JsonFields& json) {
        json("story_tasks", StoryTasks)("story_sub_tasks", StorySubTasks)("user_sub_tasks", UserSubTasks);
    }
};

struct EvaluateUserStorySubTaskResponse {
    bool SubTaskDone = false;
    int UserStorySubTaskId = 0;
    std::optional<DateTime> Completed;
    int StoryTaskId = 0;
    bool StoryTaskDone = false;
    std::shared_ptr<ReceivedXp> GrantedXp;
    float Progress = 0;  // As the back end has counted.
    std::vector<VOReward> Rewards;
    void Fields(JsonFields& json);
};

struct StoryTaskReadResponse {
    int StoryTaskId = 0;
    void Fields(JsonFields& json) { json("story_task_id", StoryTaskId); }
};

// What a new level brings.
struct NewUserStoryTask {
    int StoryTaskId = 0;
    std::vector<UserStorySubTaskPointer> UserSubTasks;
    void Fields(JsonFields& json) { json("story_task_id", StoryTaskId)("sub_tasks", UserSubTasks); }
};

}  // namespace Verantis::Pavilo
