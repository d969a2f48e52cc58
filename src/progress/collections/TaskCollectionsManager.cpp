/*
 * Keeps the player's collections and lets their tasks count locally until one seems done, then
 * asks the back end, whose answer decides. Such an answer replaces the local record, starts its
 * counting again and, when the whole collection is fulfilled, leads to the question whether that
 * is finished too. Since records are replaced so often, the GameTask of an old one has to be
 * stopped before the list lets go of it. Besides, a banner praises single finished animals, and a
 * notification of the back end becomes the popup with the prize.
 */
#include "progress/collections/TaskCollectionsManager.h"

#include <algorithm>
#include <utility>

#include "backend/IGameConstants.h"
#include "backend/UserMessages.h"
#include "cards/CardImage.h"
#include "core/ILocalization.h"
#include "core/ServiceLocator.h"
#include "core/ServiceManager.h"
#include "progress/collections/TaskCollectionsMessages.h"
#include "progress/collections/TaskCollectionsService.h"
#include "progress/collections/TaskCollectionsWindow.h"
#include "ui/popups/Announcements.h"
#include "ui/popups/BannerNotification.h"
#include "ui/windows/Navigate.h"

namespace Verantis::Pavilo {

static const Offer<ITaskCollectionsManager, TaskCollectionsManager> offerTaskCollectionsManager;

// Declared only, since its TypeId is all that is needed here.
class TaskCollectionRewardNotification;

// Records may also come as a text that holds them. Null: there is none.
template <class Record>
static std::shared_ptr<Record> ReadRecord(const Json& value) {
    const Json record = value.GetType() == Json::Type::Text ? Json::Parse(value.Text()) : value;
    return record.As<std::shared_ptr<Record>>();
}

// --- The start

TaskCollectionsManager::TaskCollectionsManager(IMessageBus* bus, TaskCollectionsService* service, ITaskFactory* tasks,
                                               IBackendNotificationManager* notifications)
    : InitializableService(bus), service(service), tasks(tasks), notifications(notifications) {
    notifications->AddNotificationHandler(NotificationType::CollectionFinished, this,
                                          &TaskCollectionsManager::OnTaskCollectionReward);
}

// Connects the listeners before RefreshAll sends the first request, so that its answer finds them
// in place.
void TaskCollectionsManager::InitializeSelf() {
    Listen(service->getTaskCollections.OnComplete, &TaskCollectionsManager::ReceiveCollections);
    StartedWith(service->getTaskCollections);
    Listen(service->initTaskCollection.OnComplete, &TaskCollectionsManager::ReceiveStart);
    Listen(service->assumeTaskFinish.OnComplete, [this](const Json& answer) {
        // ReceiveTask would take an answer without a task for a failure and merely free the tasks
        // to ask again, so a malformed one is stopped here.
        if (!answer.Has("success")) throw JsonError("the answer doesn't say whether the task is done");
        ReceiveTask(answer);
    });
    // The empty answer holds no record, which makes ReceiveTask clear Evaluating everywhere.
    // Otherwise the task that failed could not be asked about again.
    Listen(service->assumeTaskFinish.OnError, [this] { ReceiveTask({}); });
    Listen(service->assumeFinish.OnComplete, &TaskCollectionsManager::ReceiveFinish);
    // What is done brings a prize, and the back end may not know, or its answer got lost.
    Listen(service->initTaskCollection.OnError, &TaskCollectionsManager::RefreshAtNextTick);
    Listen(service->assumeTaskFinish.OnError, &TaskCollectionsManager::RefreshAtNextTick);
    Listen(service->assumeFinish.OnError, &TaskCollectionsManager::RefreshAtNextTick);
    // PraiseAnimal holds back below a certain level, so a new level may be the moment to speak.
    Listen<LevelUp>(&TaskCollectionsManager::TellOfCollections);
    RefreshAll();
}

void TaskCollectionsManager::DeInitializeSelf() {
    DropCollections();
    // Lets the same entry be praised again after the next start.
    praisedEntry = 0;
}

void TaskCollectionsManager::RefreshAll() { service->getTaskCollections(); }

// Whose records are replaced: views may hold them a little longer.
static void StopCounting(const VOTaskCollection& collection) {
    for (const TaskCollectionEntryPointer& entry : collection.Entries) {
        for (const TaskCollectionTaskPointer& record : entry->Tasks) {
            if (record->Task) record->Task->Done();
        }
    }
}

void TaskCollectionsManager::DropCollections() {
    // Has to come before the clearing: afterwards the tasks could no longer be reached from here,
    // even if a view still holds their records.
    for (const TaskCollectionPointer& collection : collections) StopCounting(*collection);
    collections.clear();
}

void TaskCollectionsManager::ReceiveCollections(const std::vector<TaskCollectionPointer>& answer) {
    DropCollections();
    collections = answer;
    // Comes first because the loop below dereferences each pointer.
    std::erase_if(collections, [](const auto& collection) { return !collection || collection->TaskCollectionId == 0; });
    for (const TaskCollectionPointer& collection : collections) {
        const bool isFree = collection->Condition.empty() && !collection->Price && !collection->AltPrice;
        if (!collection->Created && isFree) {
            // Created is still empty at this point; ReceiveStart fills it in when the answer
            // comes.
            service->initTaskCollection(collection->TaskCollectionId, false, true);
        }
        CreateTasks(*collection);
        // The last game may have ended before the back end was asked.
        const bool isDone = collection->Created && !collection->Finished && collection->TasksFinished();
        // TasksFinished() is also true without entries, hence the extra check.
        if (isDone && !collection->Entries.empty()) service->assumeFinish(collection->TaskCollectionId);
    }
}

// --- Counting

void TaskCollectionsManager::CreateTasks(const VOTaskCollection& collection) {
    for (const TaskCollectionEntryPointer& entry : collection.Entries) {
        for (const TaskCollectionTaskPointer& record : entry->Tasks) {
            Count(entry->Id, record);
            // Stored progress may already be enough, so this doesn't wait for OnTaskFulfilled.
            // Should both happen, Evaluating lets only the first question through. Collections not
            // yet begun are left out here.
            const bool isReached = record->Task && record->Task->IsFinished();
            if (isReached && collection.Created) AssumeTaskDone(entry->Id, *record);
        }
    }
}

void TaskCollectionsManager::Count(int entryId, const TaskCollectionTaskPointer& record) {
    // Done before the return below, because fulfilled tasks need their card as well: the entry
    // takes its name and picture from it.
    record->RefreshCard();
    if (record->Fulfilled) return;
    // Counting goes on from the stored progress: with 2 of 5 done, it starts at 2. A task string
    // the factory can't use gives null, and the record stays without a counter.
    record->Task = tasks->TryCreateTask(record->TaskString, 0, static_cast<float>(record->Progress));
    if (!record->Task) return;
    // The handlers live in the record's own Task, so they hold the record weakly and don't prolong
    // its life. After it is gone, lock() gives null and they do nothing.
    const std::weak_ptr<VOTaskCollectionTask> held = record;
    record->Task->OnTaskProgress.Connect(this, [held](const GameTask& task) {
        const auto counted = held.lock();
        // Progress stands still while the back end is being asked. The cast cuts off fractions, so
        // 2.9 counts as 2.
        if (counted && !counted->Evaluating) counted->Progress = static_cast<int>(task.CurrentProgress());
    });
    record->Task->OnTaskFulfilled.Connect(this, [this, entryId, held](const GameTask&) {
        if (const auto fulfilled = held.lock()) AssumeTaskDone(entryId, *fulfilled);
    });
}

void TaskCollectionsManager::AssumeTaskDone(int entryId, VOTaskCollectionTask& record) {
    // Sets the mark and asks only if it wasn't set before. It is cleared by a failed question, or
    // goes away with the record when the answer brings a new one.
    if (!std::exchange(record.Evaluating, true)) service->assumeTaskFinish(entryId, record.Id);
}

// --- Answers

void TaskCollectionsManager::ReceiveStart(const Json& answer) {
    const auto started = answer["result"].Text() == "0" ? ReadRecord<VOTaskCollection>(answer["data"]) : nullptr;
    if (!started) return;
    const auto local = std::ranges::find(collections, started->TaskCollectionId,
                                         [](const auto& each) { return each->TaskCollectionId; });
    if (local == collections.end()) return;
    if (started->TasksFinished() && started->Finished) service->assumeFinish(started->TaskCollectionId);
    // The old entries are about to be overwritten, so their tasks are stopped while they can still
    // be reached. Only Created and Entries are taken over, and both before CreateTasks, which asks
    // about reached tasks only if Created is set.
    StopCounting(**local);
    (*local)->Created = started->Created;
    (*local)->Entries = started->Entries;
    CreateTasks(**local);
}

// Also when it isn't done yet: then the back end has counted less.
void TaskCollectionsManager::ReceiveTask(const Json& answer) {
    const auto changed = ReadRecord<VOTaskCollectionTask>(answer["task"]);
    for (const TaskCollectionPointer& collection : collections) {
        for (const TaskCollectionEntryPointer& entry : collection->Entries) {
            for (TaskCollectionTaskPointer& record : entry->Tasks) {
                if (!changed) record->Evaluating = false;  // The next step of a task asks again.
                if (!changed || record->Id != changed->Id) continue;
                if (record->Task) record->Task->Done();
                // The loop variable is a reference, so this changes the entry's own list. The new
                // record starts with Evaluating unset.
                record = changed;
                // Count alone, not CreateTasks: that would ask again at once about a task which is
                // reached here but was just judged unfulfilled, and might go on doing so.
                Count(entry->Id, record);
                if (collection->TasksFinished() && !collection->Finished) {
                    service->assumeFinish(collection->TaskCollectionId);
                }
                // Has to follow the replacement, since it checks whether the entry is fulfilled
                // now.
                PraiseAnimal(collection, *entry);
                bus->Publish(RefreshTaskCollectionEntriesMessage(this));
            }
        }
    }
}

void TaskCollectionsManager::ReceiveFinish(const Json& answer) {
    const auto finished = answer["success"].Flag() ? ReadRecord<VOTaskCollection>(answer["collection"]) : nullptr;
    if (!finished) return;
    for (TaskCollectionPointer& collection : collections) {
        if (collection->TaskCollectionId != finished->TaskCollectionId) continue;
        StopCounting(*collection);
        collection = finished;
    }
    CreateTasks(*finished);
    // The prize comes as a notification of its own, which OnTaskCollectionReward turns into a
    // popup.
    notifications->RefreshNotifications();
    bus->Publish(RefreshTaskCollectionEntriesMessage(this));
}

// Few would look for collections behind their trophies. New players have enough to look at, and a whole collection has
// praise of its own.
void TaskCollectionsManager::PraiseAnimal(const TaskCollectionPointer& collection, const VOTaskCollectionEntry& entry) {
    const bool areKnown = WasAnnounced(CollectionsKnown, "yes");
    // The level matters only until the player knows of collections.
    if (!areKnown && !Const::HasReachedLevel("task_collections_news_min_level")) return;
    if (!entry.Card() || !entry.TasksFulfilled() || collection->TasksFinished()) return;
    // Stands after the other checks, so that an entry turned down there isn't remembered as
    // praised. Only the last one is kept.
    if (std::exchange(praisedEntry, entry.Id) == entry.Id) return;
    const auto done = collection->FinishedEntriesCount();
    const CardPointer prize = collection->RewardCard();
    const TextTokens tokens{{"animal", entry.Card()->Translation()},
                            {"gather", done},
                            {"target", collection->Entries.size()},
                            {"prize", prize ? prize->Translation() : "?"}};
    // Looks the collection up by id, as its record may have been replaced. If the banner speaks of
    // 2 animals and a third is done, no collection matches any more and the banner is outdated.
    const auto isOver = [this, id = collection->TaskCollectionId, done] {  // The back end may have sent it anew.
        return std::ranges::none_of(collections, [id, done](const TaskCollectionPointer& each) {
            return each->TaskCollectionId == id && each->FinishedEntriesCount() == done;
        });
    };
    // Closing the banner stores CollectionsKnown; from then on the level check is skipped and the
    // "next" text replaces the "first" one.
    bus->Publish(
        InvitingBanner(this,
                       {.Title = Loca::Get("task_collections_first_title", {{"set", collection->Title()}}),
                        .Content = Loca::Get(areKnown ? "task_collections_next" : "task_collections_first", tokens),
                        .Picture = CardImage::Of(entry.Card()),
                        .OnClose = [](auto&) { RememberAnnounced(CollectionsKnown, "yes"); },
                        .IsPraise = true,
                        .IsOver = isOver},
                       [this, action = std::make_shared<TaskCollectionsWindowAction>(collection)] {
                           bus->Publish(OpenWindow<TaskCollectionsWindow>(this, action));
                       }));
}

// Some animals may have been done before anybody spoke of collections.
void TaskCollectionsManager::TellOfCollections() {
    if (WasAnnounced(CollectionsKnown, "yes")) return;
    for (const TaskCollectionPointer& collection : collections) {
        const auto done = std::ranges::find_if(collection->Entries, &VOTaskCollectionEntry::TasksFulfilled);
        // Returns with the first match, so one call brings at most one banner, and PraiseAnimal
        // may still decline it.
        if (done != collection->Entries.end() && !collection->TasksFinished()) return PraiseAnimal(collection, **done);
    }
}

NotificationConfig TaskCollectionsManager::OnTaskCollectionReward(const VOBackendNotification& notification) {
    auto data = std::make_shared<TaskCollectionRewardNotificationData>();
    data->Title =
        TaskUtils::GetTaskCollectionTitle(notification.Params["name"].Text()) + " " + Loca::Get("advisor_window_prize");
    data->Name = notification.Params["name"].Text();
    data->Reward = VOReward::ParseReward(notification.Params["reward"].Text());
    data->Priority = PopupPriority::PriorityEmployees;
    data->IsPraise = data->ShowFireworks = true;
    data->Window = TypeId::Of<TaskCollectionsWindow>();
    data->AwaitsWindow = true;
    data->Id = notification.Id;
    // The type named here has to be the popup whose ProcessData takes this kind of data.
    return {TypeId::Of<TaskCollectionRewardNotification>(), NoButtons, data};
}

}  // namespace Verantis::Pavilo
