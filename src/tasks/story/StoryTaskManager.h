#pragma once

#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "backend/UserRecords.h"
#include "core/Initializer.h"
#include "tasks/story/StoryTaskRecords.h"
#include "ui/popups/IBackendNotificationManager.h"
#include "ui/popups/Popups.h"

namespace Verantis::Pavilo {

class IBalanceProvider;
class StoryTaskService;

class IStoryTaskManager {
public:
    virtual ~IStoryTaskManager() = default;
    virtual const std::vector<UserStorySubTaskPointer>& GetUserStorySubTasks() const = 0;
    virtual std::vector<StoryTaskInfo> GetUnlockedTasks() const = 0;  // By level.
    virtual std::optional<int> LevelOfNextTask() const = 0;           // None: no level brings another one.
    virtual bool HasTasksForLater() const = 0;         // For the player's level: each may come on any day.
    virtual bool HasNewStoryTasks() const = 0;         // That the player hasn't read.
    virtual void StoryTaskRead(int storyTaskId) = 0;   // Tells the back end.
    virtual void StoryTaskShown(int storyTaskId) = 0;  // No popup needs to announce it any more.
    // The titles of those that the popup of a new level announces. Beginners hear the whole story instead.
    virtual std::vector<std::string> AnnounceWithLevel() = 0;
};

// The tasks that the advisor hands out. The back end decides who gets which, and when one is done; here they are
// counted.
class StoryTaskManager : public InitializableService, public IStoryTaskManager {
public:
    StoryTaskManager(IMessageBus* bus, StoryTaskService* service, IBackendNotificationManager* notifications,
                     ITaskFactory* tasks, IUserLevelProvider* levels, IBalanceProvider* balances);

    InitPriority Priority() const override { return InitPriority::PostInit; }
    const std::vector<UserStorySubTaskPointer>& GetUserStorySubTasks() const override { return userSubTasks; }
    std::vector<StoryTaskInfo> GetUnlockedTasks() const override;
    std::optional<int> LevelOfNextTask() const override;
    bool HasTasksForLater() const override;
    bool HasNewStoryTasks() const override;
    void StoryTaskRead(int storyTaskId) override;
    void StoryTaskShown(int storyTaskId) override;
    std::vector<std::string> AnnounceWithLevel() override;

protected:
    void InitializeSelf() override;
    void DeInitializeSelf() override;
    void RefreshAll() override;

private:
    static constexpr int ProtocolNumber = 455;  // The back end expects it in front.

    Task RemindOfOpen();
    std::vector<StoryTaskInfo> OpenTasks() const;
    std::vector<StoryTaskInfo> UnreadTasks() const;
    void OnSomethingMissing();
    void DropUserSubTasks();
    void ReceiveTasks(const GetStoryTasksInfoResponse& answer);
    void AddUserSubTask(const UserStorySubTaskPointer& task);
    void AddNewTasks(const Json& newTasks);
    void Evaluate(VOUserStorySubTask& task);
    void OnEvaluationFailed();
    void ReceiveEvaluation(const EvaluateUserStorySubTaskResponse& answer);
    void StoryTaskFullfilled(const EvaluateUserStorySubTaskResponse& answer);
    std::vector<int> AnnouncementsOf(int storyTaskId) const;
    StoryTaskInfo TaskOf(const VOBackendNotification& notification) const;  // Throws when it is unknown.
    StoryTaskInfo InfoOf(const StoryTaskPointer& task) const;
    NotificationConfig OnStoryTaskReceived(const VOBackendNotification& notification);
    NotificationConfig OnStoryTaskDone(const VOBackendNotification& notification);

    StoryTaskService* service;
    IBackendNotificationManager* notifications;
    ITaskFactory* tasks;
    IUserLevelProvider* levels;
    IBalanceProvider* balances;
    std::vector<StoryTaskPointer> storyTasks;
    std::vector<StorySubTaskPointer> storySubTasks;
    std::vector<UserStorySubTaskPointer> userSubTasks;
    std::set<int> shownTasks;  // Those told to be done since the game began,
    std::set<int> newTasks;    // and to have come on this day.
    std::string dayOfNews;
    bool hasAskedForMissing = false;
};

}  // namespace Verantis::Pavilo
