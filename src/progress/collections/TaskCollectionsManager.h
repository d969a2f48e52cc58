#pragma once

#include <vector>

#include "backend/JsonCall.h"
#include "core/Initializer.h"
#include "progress/collections/TaskCollectionRecords.h"
#include "ui/popups/BackendNotification.h"

namespace Verantis::Pavilo {

class TaskCollectionsService;

class TaskCollectionRewardNotificationData : public BackendNotificationData {
public:
    std::string Name;  // Of the collection.
    VOReward Reward;
};

class ITaskCollectionsManager {
public:
    virtual ~ITaskCollectionsManager() = default;
    virtual const std::vector<TaskCollectionPointer>& Collections() const = 0;  // In the back end's order.
};

// Remembers that the player has seen them: nobody has to tell of them any more.
inline constexpr const char* CollectionsKnown = "task_collections_known";

// Lets the tasks of all collections count, and asks the back end when one, or all of a collection, seem to be done.
class TaskCollectionsManager : public InitializableService, public ITaskCollectionsManager {
public:
    TaskCollectionsManager(IMessageBus* bus, TaskCollectionsService* service, ITaskFactory* tasks,
                           IBackendNotificationManager* notifications);

    InitPriority Priority() const override { return InitPriority::PostInit; }
    const std::vector<TaskCollectionPointer>& Collections() const override { return collections; }

protected:
    void InitializeSelf() override;
    void DeInitializeSelf() override;
    void RefreshAll() override;

private:
    void DropCollections();
    void ReceiveCollections(const std::vector<TaskCollectionPointer>& answer);
    void CreateTasks(const VOTaskCollection& collection);
    void Count(int entryId, const TaskCollectionTaskPointer& record);
    void AssumeTaskDone(int entryId, VOTaskCollectionTask& record);
    void ReceiveStart(const Json& answer);
    void ReceiveTask(const Json& answer);
    void ReceiveFinish(const Json& answer);
    void PraiseAnimal(const TaskCollectionPointer& collection, const VOTaskCollectionEntry& entry);
    void TellOfCollections();
    NotificationConfig OnTaskCollectionReward(const VOBackendNotification& notification);

    TaskCollectionsService* service;
    ITaskFactory* tasks;
    IBackendNotificationManager* notifications;
    std::vector<TaskCollectionPointer> collections;
    int praisedEntry = 0;  // The last one, also if the player has hardly looked.
};

}  // namespace Verantis::Pavilo
