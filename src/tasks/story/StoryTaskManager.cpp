/*
 * Keeps the story tasks of the player, lets the server confirm finished sub-tasks, and announces
 * what is new or done. An answer with all tasks links each sub-task to its story and gives it an
 * evaluator, which calls Evaluate when it is fulfilled. The server's reply then updates the
 * sub-task and, when the whole story is done, the level and the balance. Popups come from backend
 * notifications; shownTasks and newTasks remember what the player has seen or been told, so that
 * nothing is announced twice over. Views read the tasks back through GetUnlockedTasks.
 */
#include "tasks/story/StoryTaskManager.h"

#include <algorithm>
#include <ranges>
#include <stdexcept>

#include "backend/Balance.h"
#include "backend/IUserManager.h"
#include "backend/UserMessages.h"
#include "cards/CardMessages.h"
#include "core/EnumerableExtensions.h"
#include "core/GamePausedMessage.h"
#include "core/Logger.h"
#include "core/ServiceLocator.h"
#include "core/ServiceManager.h"
#include "core/StringUtils.h"
#include "engine/base/Contains.h"
#include "engine/data/Text.h"
#include "progress/RewardMessages.h"
#include "tasks/story/AdvisorWindow.h"
#include "tasks/story/StoryTaskMessages.h"
#include "tasks/story/StoryTaskService.h"
#include "tasks/story/StoryTaskViews.h"
#include "ui/popups/Announcements.h"
#include "ui/popups/BannerNotification.h"
#include "ui/popups/NotificationButton.h"
#include "ui/popups/NotificationIcons.h"
#include "ui/popups/PopupManager.h"
#include "ui/windows/Navigate.h"

namespace Verantis::Pavilo {

static const Offer<IStoryTaskManager, StoryTaskManager> offerStoryTaskManager;

static constexpr int LastLevelOfBeginners = 2;  // They are told what to do; later ones may read it when they like.

// --- The start

StoryTaskManager::StoryTaskManager(IMessageBus* bus, StoryTaskService* service,
                                   IBackendNotificationManager* notifications, ITaskFactory* tasks,
                                   IUserLevelProvider* levels, IBalanceProvider* balances)
    : InitializableService(bus),
      service(service),
      notifications(notifications),
      tasks(tasks),
      levels(levels),
      balances(balances) {
    // Each handler turns one notification into the popup to show. An empty configuration means
    // that there is nothing to show.
    notifications->AddNotificationHandler(NotificationType::NewStoryTask, this, &StoryTaskManager::OnStoryTaskReceived);
    notifications->AddNotificationHandler(NotificationType::StoryTaskDone, this, &StoryTaskManager::OnStoryTaskDone);
}

void StoryTaskManager::InitializeSelf() {
    Listen(service->getStoryTasksInfo.OnComplete, &StoryTaskManager::ReceiveTasks);
    StartedWith(service->getStoryTasksInfo);
    Listen(service->evaluateUserStorySubTask.OnComplete, &StoryTaskManager::ReceiveEvaluation);
    Listen(service->evaluateUserStorySubTask.OnError, &StoryTaskManager::OnEvaluationFailed);
    Listen(service->storyTaskRead.OnComplete, [this](const StoryTaskReadResponse& answer) {
        bus->Publish(StoryTaskReadMessage(this, answer.StoryTaskId));
    });
    Listen<LevelUp>([this](const LevelUp& message) {
        // A level-up may bring its new sub-tasks along; otherwise the whole list is asked for.
        message.NewStoryTasks ? AddNewTasks(message.NewStoryTasks) : this->service->getStoryTasksInfo();
    });
    // Sent only after the listeners above are in place, so that the answer finds them.
    service->getStoryTasksInfo();
    // A game may be paused on one day and resumed on the next, so a start alone isn't enough.
    Listen<GameResumedMessage>([this] { Start(RemindOfOpen()); });
    Start(RemindOfOpen());
}

// Their banners went by, maybe weeks ago, and what was read yesterday is forgotten. Whoever comes back on another day
// hears of them once more, first of those that they haven't read.
Task StoryTaskManager::RemindOfOpen() {
    constexpr const char* Setting = "story_tasks_left_open";
    constexpr double UntilNewsAreRead = 60;
    constexpr size_t MostInBanner = 3;
    const auto today = [] { return Service<IUserManager>()->LocalDateIn(0).Format("yyyy-MM-dd"); };
    // The exchange stores today and hands back the day before it: on a new day yesterday's news
    // count as old and may be mentioned again. It happens before the wait, so that news arriving
    // during that minute are kept and left out below.
    if (std::exchange(dayOfNews, today()) != today()) newTasks.clear();
    co_await Seconds(UntilNewsAreRead);
    const std::string lastDay = LastAnnounced(Setting);
    // IsFirstTime stands first so that it is called even when there is no earlier day. Without an
    // earlier day there is no reminder: nothing can have been left open since then.
    if (!IsFirstTime(Setting, today()) || lastDay.empty()) co_return;
    std::vector<StoryTaskInfo> open = OpenTasks();
    std::erase_if(open, [this](const StoryTaskInfo& task) { return newTasks.contains(task.Task->Id); });
    if (open.empty()) co_return;
    // Stable, so both groups stay sorted by level. With levels 3 and 8 read, 5 and 9 unread, the
    // order becomes 5, 9, 3, 8: the banner names 5, 9 and 3, and a tap opens 5.
    std::ranges::stable_partition(open, [](const StoryTaskInfo& task) { return !task.Read(); });
    std::vector<std::string> titles;
    for (const StoryTaskInfo& task : open | std::views::take(MostInBanner)) titles.push_back(task.Task->Title());
    // The id is copied, because the list belongs to this coroutine and is gone when the banner is
    // tapped.
    const auto look = [this, first = open.front().Task->Id] {
        bus->Publish(OpenWindow<AdvisorWindow>(this, std::make_shared<AdvisorWindowAction>(first)));
    };
    // The banner keeps the numbers from when it was made. With four open and two unread, reading
    // one changes (4, 2) to (4, 1), and the banner is over.
    const auto left = [this] { return std::pair(OpenTasks().size(), UnreadTasks().size()); };
    bus->Publish(InvitingBanner(this,
                                {.Title = Loca::Get(Setting),
                                 .Content = Join(titles, ", "),
                                 .Icon = NotificationIcons::AdvisorDirector,
                                 .IsOver = [left, told = left()] { return left() != told; }},
                                look));
}

std::vector<StoryTaskInfo> StoryTaskManager::OpenTasks() const {
    std::vector<StoryTaskInfo> open = GetUnlockedTasks();
    std::erase_if(open, [](const StoryTaskInfo& task) { return task.IsFullfilled(); });
    return open;
}

std::vector<StoryTaskInfo> StoryTaskManager::UnreadTasks() const {
    std::vector<StoryTaskInfo> unread = OpenTasks();
    std::erase_if(unread, [](const StoryTaskInfo& task) { return task.Read(); });
    return unread;
}

// What the player may have earned got lost with the answer.
void StoryTaskManager::RefreshAll() {
    service->getStoryTasksInfo();
    levels->RefreshLevel();
    balances->RefreshBalance();
    bus->Publish(UserCardsUpdateRequired(this));
}

// The answer may have been broken. When the next one is no better, asking doesn't help.
void StoryTaskManager::OnSomethingMissing() {
    // The exchange lets only the first call through, so three unknown sub-tasks in one answer
    // cause one refresh. DeInitializeSelf allows it again.
    if (!std::exchange(hasAskedForMissing, true)) RefreshAtNextTick();
}

void StoryTaskManager::DeInitializeSelf() {
    DropUserSubTasks();
    hasAskedForMissing = false;
    newTasks.clear();
    shownTasks.clear();
}

// Views may hold them a little longer.
void StoryTaskManager::DropUserSubTasks() {
    // Clearing the list doesn't destroy a task that a view still holds, so its evaluator has to be
    // ended by hand.
    for (const UserStorySubTaskPointer& task : userSubTasks) task->TaskEvaluator->Done();
    userSubTasks.clear();
}

void StoryTaskManager::ReceiveTasks(const GetStoryTasksInfoResponse& answer) {
    storyTasks = answer.StoryTasks;
    storySubTasks = answer.StorySubTasks;
    // The links must be there before the user's sub-tasks are added, which depend on them. A
    // parent that isn't in the answer leaves null, and AddUserSubTask sorts that out.
    for (const StorySubTaskPointer& task : storySubTasks) task->StoryTask = FindById(storyTasks, task->StoryTaskId);
    // Without this AddUserSubTask would take the ids as known and throw away the newer state.
    DropUserSubTasks();
    if (storyTasks.empty()) OnSomethingMissing();
    bool rewarded = false;
    for (const UserStorySubTaskPointer& task : answer.UserSubTasks) {
        AddUserSubTask(task);
        levels->GrantedXp(task->GrantedXp);
        rewarded = rewarded || task->Rewards;
    }
    // Once for the whole answer, not for each rewarded sub-task.
    if (rewarded) balances->RefreshBalance();
    // Comes last: listeners such as the advisor's window read the finished list back at this
    // message.
    bus->Publish(StoryTasksReceivedMessage(this));
}

// Whatever enters userSubTasks has its sub-task, its story and an evaluator. The other methods
// follow these pointers without asking, so nothing incomplete may be pushed.
void StoryTaskManager::AddUserSubTask(const UserStorySubTaskPointer& task) {
    if (FindById(userSubTasks, task->Id)) return;  // It came with another answer already.
    task->StorySubTask = FindById(storySubTasks, task->StorySubTaskId);
    if (!task->StorySubTask || !task->StorySubTask->StoryTask) {
        OnSomethingMissing();
        return Logger::Log("[StoryTasks]There is no sub-task " + std::to_string(task->StorySubTaskId),
                           LogLevel::Warning);
    }
    task->TaskEvaluator =
        tasks->TryCreateTask(task->StorySubTask->Task, static_cast<float>(task->Count), task->Progress);
    // What nobody can count stays open: without it the story would look finished.
    if (!task->TaskEvaluator)
        task->TaskEvaluator = std::make_shared<GameTask>(std::max(1.0F, task->Target), 0.0F, 0.0F);
    // Added before anything is evaluated, since Evaluate looks through this list and its answer is
    // matched by id in it.
    userSubTasks.push_back(task);
    // What is done needs no listener and is never sent for evaluation.
    if (task->WasFullfilled || task->SubTaskDone) return task->TaskEvaluator->Done();
    // The task owns its evaluator. A shared pointer in the evaluator's own signal would close a
    // circle and keep both alive for good.
    task->TaskEvaluator->OnTaskFulfilled.Connect(this, [this, held = std::weak_ptr(task)](const GameTask&) {
        if (const UserStorySubTaskPointer fulfilled = held.lock()) Evaluate(*fulfilled);
    });
    if (task->TaskEvaluator->IsFinished()) Evaluate(*task);  // The last game ended before it was asked.
}

// The parameter hides the member of the same name: the set of announced ids isn't touched here.
// Sub-tasks that are known already are skipped by AddUserSubTask.
void StoryTaskManager::AddNewTasks(const Json& newTasks) {
    for (const NewUserStoryTask& storyTask : newTasks.As<std::vector<NewUserStoryTask>>()) {
        for (const UserStorySubTaskPointer& task : storyTask.UserSubTasks) AddUserSubTask(task);
    }
}

// --- A sub-task is done

void StoryTaskManager::Evaluate(VOUserStorySubTask& task) {
    // Evaluating is set in the same step as it is checked, so a sub-task that reports itself again
    // while its answer is under way isn't sent twice.
    if (task.WasFullfilled || task.SubTaskDone || std::exchange(task.Evaluating, true)) return;
    service->evaluateUserStorySubTask(ProtocolNumber, task.Id);
    // Sub-tasks whose answer is still awaited count as done. With one of three done, one under way
    // and this one just sent, this is the last, and the popups are told to expect the praise.
    const bool isLast = std::ranges::none_of(userSubTasks, [&task](const UserStorySubTaskPointer& other) {
        return other.get() != &task && other->StorySubTask->StoryTask == task.StorySubTask->StoryTask &&
               !other->SubTaskDone && !other->Evaluating;
    });
    if (auto* popups = PopupManager::Instance(); popups && isLast) popups->AwaitTask();
}

// The next step of a task asks again. But the answer may have got lost when the task was done already.
void StoryTaskManager::OnEvaluationFailed() {
    // The error doesn't say which call failed, so all are released. One that was in fact done is
    // put right by the refresh.
    for (const UserStorySubTaskPointer& task : userSubTasks) task->Evaluating = false;
    RefreshAtNextTick();
}

void StoryTaskManager::ReceiveEvaluation(const EvaluateUserStorySubTaskResponse& answer) {
    const UserStorySubTaskPointer task = FindById(userSubTasks, answer.UserStorySubTaskId);
    // The list may have been replaced since the question was sent.
    if (!task) return OnEvaluationFailed();
    // A repeated answer must not grant experience and rewards a second time.
    if (task->SubTaskDone) return;
    if (answer.SubTaskDone) {
        task->SubTaskDone = true;
        task->CompleteDate = answer.Completed;
        // Filled up here, so that the progress agrees with the finished state.
        task->Progress = task->Target;
        task->TaskEvaluator->Done();
    } else {
        task->Progress = answer.Progress;
        task->TaskEvaluator->UpdateProgress(answer.Progress);  // It doesn't ask again at once.
        // Released only after the update: should that report the sub-task as fulfilled, Evaluate
        // still finds the flag set and turns back.
        task->Evaluating = false;
    }
    if (answer.StoryTaskDone) StoryTaskFullfilled(answer);
}

void StoryTaskManager::StoryTaskFullfilled(const EvaluateUserStorySubTaskResponse& answer) {
    levels->GrantedXp(answer.GrantedXp);
    if (!answer.Rewards.empty()) bus->Publish(RewardsReceivedMessage(this, answer.Rewards));
    balances->RefreshBalance();
    // The praise isn't made here. It follows when the notification of the finished story reaches
    // OnStoryTaskDone.
    notifications->RefreshNotifications();
}

// --- News

static int TaskIn(const Json& news) { return static_cast<int>(news["story_task_id"].Whole()); }

// Those that the player hasn't read yet.
std::vector<int> StoryTaskManager::AnnouncementsOf(int storyTaskId) const {
    return notifications->FindUnread(NotificationType::NewStoryTask,
                                     [storyTaskId](const Json& news) { return TaskIn(news) == storyTaskId; });
}

StoryTaskInfo StoryTaskManager::TaskOf(const VOBackendNotification& notification) const {
    const int id = TaskIn(notification.Params);
    if (const StoryTaskPointer task = FindById(storyTasks, id)) return InfoOf(task);
    // Marked before the throw, so that the same notification doesn't fail again and again. Both
    // handlers call this first and have changed nothing by then.
    notifications->SetNotificationFetched(notification.Id);  // Nobody could ever read it.
    throw std::runtime_error("there is no story task " + std::to_string(id));
}

// Builds what both kinds of news share. The handlers then add to the returned data what is special
// to theirs, such as prizes or when it is over.
static NotificationConfig News(TypeId popup, const char* title, const StoryTaskInfo& task, PopupPriority priority,
                               int notification) {
    auto data = std::make_shared<StoryTaskNotificationData>();
    data->StoryTask = task;
    data->Title = Loca::Get(title);
    data->Content = task.Task->Title();
    data->Icon = task.Task->ToldByAdvisor() ? NotificationIcons::AdvisorDirector : NotificationIcons::AdvisorRanger;
    data->Priority = priority;
    data->IsPraise = true;
    data->BannerSuffices = true;  // The advisor's window keeps the story.
    data->Id = notification;
    return {popup, {{TextButton("alert_button_ok")}}, data};
}

NotificationConfig StoryTaskManager::OnStoryTaskReceived(const VOBackendNotification& notification) {
    const StoryTaskInfo task = TaskOf(notification);
    if (task.SubTasks.empty()) service->getStoryTasksInfo();  // It came by the time alone.
    // An open advisor's window reacts to this by showing its tasks. If it has shown this one, the
    // check below finds it in shownTasks and the popup is dropped.
    bus->Publish(StoryTaskReceivedMessage(this, task.Task));
    if (shownTasks.contains(task.Task->Id)) {
        notifications->SetNotificationFetched(notification.Id);
        return {};
    }
    // Keeps RemindOfOpen from repeating it on the same day.
    newTasks.insert(task.Task->Id);
    NotificationConfig news = News(TypeId::Of<StoryTaskReceivedNotification>(), "popup_new_story_task_title", task,
                                   PopupPriority::PriorityNewTasks, notification.Id);
    // At levels 1 and 2 it may not wait, from level 3 on it may.
    news.Data->CanWait = levels->Level().Level > LastLevelOfBeginners;
    // Asked later, not now: the task may be shown in the advisor's window, named with a level-up
    // or finished before the popup has its turn.
    news.Data->IsOver = [this, id = task.Task->Id] { return shownTasks.contains(id); };  // It was done at its birth.
    return news;
}

// Money and premium become amounts beside the text, and every reward with a name goes into one
// added line: "A" and "B" are listed as "A, B". Without names the text stays as it was.
static void NamePrizes(PopupData& praise, const std::vector<VOReward>& rewards) {
    using enum PopupDisplayData::ValueTypes;
    std::vector<std::string> names;
    for (const VOReward& reward : rewards) {
        const std::string amount = StringUtils::FormatNumber(reward.Value);
        if (reward.Type == RewardType::Money) praise.AdditionalData.push_back({Money, amount, ""});
        if (reward.Type == RewardType::Premium) praise.AdditionalData.push_back({Premium, amount, ""});
        if (const std::string name = reward.Name(); !name.empty()) names.push_back(name);
    }
    if (names.empty()) return;
    praise.Content += "\n" + Loca::Get("story_task_done_prizes", {{"prizes", Join(names, ", ")}});
}

NotificationConfig StoryTaskManager::OnStoryTaskDone(const VOBackendNotification& notification) {
    const StoryTaskInfo task = TaskOf(notification);
    for (const UserStorySubTaskPointer& each : task.SubTasks) {
        // The server calls the story done while a sub-task is still open here, so experience or
        // rewards may be missing and everything is fetched anew.
        if (!each->SubTaskDone) RefreshAtNextTick();  // Nobody has told what it brought.
        // Set before the evaluator is ended, so that Evaluate would turn back if that reported the
        // sub-task once more.
        each->WasFullfilled = true;
        each->TaskEvaluator->Done();
        each->CompleteDate = Service<IUserManager>()->ServerTime();
    }
    bus->Publish(StoryTaskDoneMessage(this, task.Task));
    // Must be asked before StoryTaskShown, which marks these very announcements as fetched.
    const bool isSurprise = !AnnouncementsOf(task.Task->Id).empty();  // Nobody has told yet that it is there.
    StoryTaskShown(task.Task->Id);
    const char* const title = isSurprise ? "story_task_done_unasked_title" : "popup_taks_done_title";
    NotificationConfig praise =
        News(TypeId::Of<StoryTaskDoneNotification>(), title, task, PopupPriority::PriorityTasks, notification.Id);
    praise.Data->AdditionalData = {PopupDisplayData::Experience(task.Task->Xp)};
    dynamic_cast<StoryTaskNotificationData&>(*praise.Data).IsSurprise = isSurprise;
    NamePrizes(*praise.Data, task.Task->Rewards);
    // Content holds the title and, by now, the prizes, so NamePrizes has to come before. The
    // length is counted in bytes: 50 of content, a line break and 100 of ending make 151.
    const std::string story = praise.Data->Content + "\n" + task.Task->End();
    if (story.size() <= BannerNotification::LongestText) praise.Data->InShort = story;  // Who is busy reads only that.
    return praise;
}

// --- What the player has

void StoryTaskManager::StoryTaskRead(int storyTaskId) {
    // The info is a temporary, but its sub-tasks are the same objects as in userSubTasks. Marking
    // here, before the server answers, lets a list that is renewed at once show the task as read.
    InfoOf(FindById(storyTasks, storyTaskId)).SetRead(true);
    service->storyTaskRead(ProtocolNumber, storyTaskId);
}

// Notes the task even when it has no announcement yet. One that arrives later is then settled by
// OnStoryTaskReceived without a popup.
void StoryTaskManager::StoryTaskShown(int storyTaskId) {
    shownTasks.insert(storyTaskId);
    for (const int id : AnnouncementsOf(storyTaskId)) notifications->SetNotificationFetched(id);
}

std::vector<std::string> StoryTaskManager::AnnounceWithLevel() {
    std::vector<std::string> titles;
    // Beginners get no titles here, so their tasks keep the popup of their own.
    if (levels->Level().Level <= LastLevelOfBeginners) return titles;
    for (const StoryTaskInfo& task : UnreadTasks()) {
        // Only tasks whose announcement is still waiting are named. StoryTaskShown then settles
        // it, so a title appears once and its popup is dropped.
        if (AnnouncementsOf(task.Task->Id).empty()) continue;
        titles.push_back(task.Task->Title());
        StoryTaskShown(task.Task->Id);
    }
    return titles;
}

// Gathers the sub-tasks that the player has of this story. None at all means that it hasn't been
// unlocked, which HasTasksForLater relies on.
StoryTaskInfo StoryTaskManager::InfoOf(const StoryTaskPointer& task) const {
    StoryTaskInfo info{task, {}};
    std::ranges::copy_if(userSubTasks, std::back_inserter(info.SubTasks),
                         [&](const auto& each) { return each->StorySubTask->StoryTask == task; });
    return info;
}

std::vector<StoryTaskInfo> StoryTaskManager::GetUnlockedTasks() const {
    std::vector<StoryTaskInfo> unlocked;
    for (const UserStorySubTaskPointer& each : userSubTasks) {
        const StoryTaskPointer& task = each->StorySubTask->StoryTask;
        // Each story is entered at its first sub-task and complete at once; its further sub-tasks
        // are skipped.
        if (!Contains(unlocked, task, &StoryTaskInfo::Task)) unlocked.push_back(InfoOf(task));
    }
    // Callers count on the last being the latest. Stories of the same level keep the order in
    // which they came.
    std::ranges::stable_sort(unlocked, {}, [](const StoryTaskInfo& each) { return each.Task->Level; });
    return unlocked;
}

// Looks for stories that the player's level would allow but of which no sub-task has arrived.
bool StoryTaskManager::HasTasksForLater() const {
    return std::ranges::any_of(storyTasks, [this, level = levels->Level().Level](const StoryTaskPointer& task) {
        return task->Level <= level && InfoOf(task).SubTasks.empty();
    });
}

std::optional<int> StoryTaskManager::LevelOfNextTask() const {
    const int level = levels->Level().Level;
    std::optional<int> next;
    for (const StoryTaskPointer& task : storyTasks) {
        // The lowest level above the player's. At level 5 with stories at 3, 8 and 6, the 3 is
        // skipped, 8 is taken first and 6 replaces it. Empty when nothing lies above.
        if (task->Level > level) next = std::min(next.value_or(task->Level), task->Level);
    }
    return next;
}

bool StoryTaskManager::HasNewStoryTasks() const {
    // One sub-task that is neither fulfilled nor read is enough.
    return std::ranges::any_of(userSubTasks, [](const auto& each) { return !each->WasFullfilled && !each->Read; });
}

}  // namespace Verantis::Pavilo
