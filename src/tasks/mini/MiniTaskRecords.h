#pragma once

#include <memory>
#include <string>
#include <vector>

#include "backend/ILevel.h"
#include "engine/data/JsonRecord.h"
#include "tasks/Task.h"

namespace Verantis::Pavilo {

// A small task, as the back end's catalogue has it.
struct VOMiniTask {
    int Id = 0;
    std::string Task;
    std::string Category;
    std::string Name;  // Its text is "task_" and this.
    std::string Image;
    std::string Condition;
    std::string Reward;
    int Xp = 0;
    int Importance = 0;

    std::string GetSmallSpriteName() const;  // For the bar at the edge of the park.
    std::string GetBigSpriteName() const;
    void Fields(JsonFields& json);
};

// One that the player has.
struct VOUserMiniTask {
    int Id = 0;
    float ServerCount = 0;  // What the task counts stood at this when the player got it.
    float ServerProgress = 0;
    int TaskId = 0;  // In the catalogue.
    std::shared_ptr<VOMiniTask> TaskTemplate;
    TaskPointer Task;
    bool Evaluating = false;  // The back end was asked whether it is done.

    void Fields(JsonFields& json) {
        json("id", Id)("count", ServerCount)("progress", ServerProgress)("task_id", TaskId);
    }
};
using UserMiniTaskPointer = std::shared_ptr<VOUserMiniTask>;

// An entry of the list of the player's tasks.
struct UserTaskAndProgress {
    UserMiniTaskPointer UserTask;
    bool TaskDone = false;  // Since the last time.
    float Progress = 0;     // Since the player got it.
    std::shared_ptr<ReceivedXp> GrantedXp;
    void Fields(JsonFields& json) {
        json("user_task", UserTask)("task_done", TaskDone)("progress", Progress)("granted_xp", GrantedXp);
    }
};

struct EvaluateUserTaskResponse {
    int UserTaskId = 0;
    bool TaskDone = false;
    float Progress = 0;  // As the task counts it, with the start count.
    std::shared_ptr<ReceivedXp> GrantedXp;
    std::vector<UserMiniTaskPointer> NewTasks;
    void Fields(JsonFields& json) {
        json("user_task_id", UserTaskId)("task_done", TaskDone)("progress", Progress)("granted_xp", GrantedXp);
        json("new_tasks", NewTasks);
    }
};

}  // namespace Verantis::Pavilo
