#pragma once

#include <vector>

#include "backend/ILevel.h"
#include "core/EnumerableExtensions.h"
#include "core/Initializer.h"
#include "progress/achievements/AchievementRecords.h"
#include "tasks/mini/MiniTaskRecords.h"
#include "tasks/tutorial/ITutorialManager.h"

namespace Verantis::Pavilo {

class ExecutionBatchManager;
class IAchievementManager;
class ICardManager;
class TaskService;

class IMiniTaskManager {
public:
    virtual ~IMiniTaskManager() = default;
    virtual const std::vector<UserMiniTaskPointer>& GetUserTasks() const = 0;
    // Null when there is none with that number.
    virtual UserMiniTaskPointer GetUserTask(int id) const = 0;
    virtual std::shared_ptr<VOMiniTask> GetTask(int id) const = 0;  // Of the catalogue.
    // The open achievement that comes nearest to the task; null when there is none.
    virtual UserAchievementPointer GetAchievementForMiniTask(const VOUserMiniTask& task) const = 0;
    virtual void GenerateTask() = 0;  // Asks the back end for another one, if there is room.
};

// The small tasks that always wait at the edge of the park. The back end hands them out and decides when one is done.
class MiniTaskManager : public InitializableService, public IMiniTaskManager, public ITutorialActionExecuter {
public:
    MiniTaskManager(IMessageBus* bus, TaskService* service, ITaskFactory* tasks, IUserLevelProvider* levels,
                    IAchievementManager* achievements, ICardManager* cards, ExecutionBatchManager* batches)
        : InitializableService(bus),
          service(service),
          tasks(tasks),
          levels(levels),
          achievements(achievements),
          cards(cards),
          batches(batches) {}

    InitPriority Priority() const override { return InitPriority::PostInit; }
    const std::vector<UserMiniTaskPointer>& GetUserTasks() const override { return userTasks; }
    UserMiniTaskPointer GetUserTask(int id) const override { return FindById(userTasks, id); }
    std::shared_ptr<VOMiniTask> GetTask(int id) const override { return FindById(catalogue, id); }
    UserAchievementPointer GetAchievementForMiniTask(const VOUserMiniTask& task) const override;
    void GenerateTask() override;
    void ExecuteAction(const TutorialFulfilledAction& action) override;

protected:
    void InitializeSelf() override;
    void DeInitializeSelf() override;
    void RefreshAll() override;

private:
    void OnTick();
    void OnEvaluationFailed();
    void DropUserTasks();
    void ReceiveUserTasks(const std::vector<UserTaskAndProgress>& answer);
    void AddAll(const std::vector<UserMiniTaskPointer>& newTasks);
    void Add(const UserMiniTaskPointer& task, float progress);
    void Evaluate(const UserMiniTaskPointer& task);
    void ReceiveEvaluation(const EvaluateUserTaskResponse& answer);
    void Celebrate(const VOUserMiniTask& task, const EvaluateUserTaskResponse& answer);
    int LowestLevelOf(const TaskText& text) const;

    TaskService* service;
    ITaskFactory* tasks;
    IUserLevelProvider* levels;
    IAchievementManager* achievements;
    ICardManager* cards;
    ExecutionBatchManager* batches;
    std::vector<std::shared_ptr<VOMiniTask>> catalogue;
    std::vector<UserMiniTaskPointer> userTasks;
    int ticks = 0;
    bool hasAskedForMissing = false;
};

}  // namespace Verantis::Pavilo
