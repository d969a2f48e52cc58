/*
 * Keeps the player's small tasks in step with the back end. At the start it loads the catalogue
 * and then the player's tasks; Add joins each accepted one to its template and to a counting task.
 * When the counting task is fulfilled, Evaluate asks the back end, and ReceiveEvaluation either
 * removes the task and announces it or corrects its progress. New tasks come from a tick counter,
 * the tutorial, an evaluation or a bus message. Only Add fills userTasks, so its entries have both
 * Task and TaskTemplate.
 */
#include "tasks/mini/MiniTaskManager.h"

#include <algorithm>
#include <tuple>

#include "backend/IUserManager.h"
#include "cards/ICardManager.h"
#include "core/ILocalization.h"
#include "core/Logger.h"
#include "core/ServiceLocator.h"
#include "core/ServiceManager.h"
#include "core/SimTickMessage.h"
#include "engine/app/Application.h"
#include "engine/data/Text.h"
#include "park/model/ExecutionBatchManager.h"
#include "progress/RewardMessages.h"
#include "progress/achievements/AchievementManager.h"
#include "progress/achievements/AchievementRecords.h"
#include "tasks/mini/MiniTaskMessages.h"
#include "tasks/mini/MiniTaskRecords.h"
#include "tasks/mini/MiniTaskService.h"
#include "tasks/mini/MiniTaskViews.h"
#include "tasks/tutorial/ITutorialManager.h"
#include "ui/popups/NotificationButton.h"
#include "ui/popups/StandardNotification.h"

namespace Verantis::Pavilo {

static const Offer<IMiniTaskManager, MiniTaskManager> offerMiniTaskManager;

// --- The start

void MiniTaskManager::InitializeSelf() {
    // The player's tasks are asked for only when the catalogue is there, because Add looks up
    // their templates in it.
    Listen(service->getTasks.OnComplete, [this](const auto& answer) {
        catalogue = answer;
        service->getUserTasksAndProgress();
    });
    Listen(service->getUserTasksAndProgress.OnComplete, &MiniTaskManager::ReceiveUserTasks);
    Listen(service->evaluateUserTask.OnComplete, &MiniTaskManager::ReceiveEvaluation);
    Listen(service->evaluateUserTask.OnError, &MiniTaskManager::OnEvaluationFailed);
    Listen(service->generateTask.OnComplete, &MiniTaskManager::AddAll);
    StartedWith(service->getUserTasksAndProgress);
    Listen(batches->LazyBatch.Added, [this] {
        for (const UserMiniTaskPointer& task : userTasks) bus->Publish(UpdateMiniTaskMessage(this, task));
    });
    Listen<SimTickMessage>(&MiniTaskManager::OnTick);
    if (const Service<ITutorialManager> tutorial; tutorial) {
        tutorial->RegisterActionExecuter(this, FulfilledActionType::GenerateTasks);
    }
    Listen<UserTaskGeneratedMessage>([this](const UserTaskGeneratedMessage& message) { AddAll({message.Task}); });
    // Comes last, when the listeners that carry on from the answer are in place.
    service->getTasks();
}

void MiniTaskManager::DeInitializeSelf() {
    if (const Service<ITutorialManager> tutorial; tutorial) {
        tutorial->DeregisterActionExecuter(this, FulfilledActionType::GenerateTasks);
    }
    DropUserTasks();
    catalogue.clear();
    ticks = 0;
    hasAskedForMissing = false;
}

void MiniTaskManager::RefreshAll() {
    // The listener on getTasks then fetches the player's tasks as well.
    service->getTasks();
    levels->RefreshLevel();
}

// Views may hold them a little longer.
void MiniTaskManager::DropUserTasks() {
    for (const UserMiniTaskPointer& task : userTasks) task->Task->Done();
    userTasks.clear();
}

void MiniTaskManager::ReceiveUserTasks(const std::vector<UserTaskAndProgress>& answer) {
    // The answer is the whole list. If the old entries stayed, Add would refuse the same numbers
    // and their old progress would remain.
    DropUserTasks();
    for (const UserTaskAndProgress& entry : answer) {
        if (!entry.UserTask) continue;
        if (!entry.TaskDone) {
            Add(entry.UserTask, entry.Progress);
            continue;
        }
        // A task that the back end already counts as done brings its experience and its message
        // here, but never enters the list.
        levels->GrantedXp(entry.GrantedXp);
        bus->Publish(MiniTaskDoneMessage(this, entry.UserTask));
    }
    bus->Publish(MiniTasksReceivedMessage(this));
}

void MiniTaskManager::Add(const UserMiniTaskPointer& task, float progress) {
    if (GetUserTask(task->Id)) return;  // It came with another answer already.
    task->TaskTemplate = GetTask(task->TaskId);
    // The exchange lets only the first missing template ask for a refresh, until DeInitializeSelf
    // clears the flag. Later ones are just logged and left out.
    if (!task->TaskTemplate) {
        // The catalogue may have been broken. When the next one lacks it too, asking doesn't help.
        if (!std::exchange(hasAskedForMissing, true)) RefreshAtNextTick();
        return Logger::Log("[Tasks]There is no task " + std::to_string(task->TaskId), LogLevel::Warning);
    }
    task->Task = tasks->TryCreateTask(task->TaskTemplate->Task, task->ServerCount, progress);
    if (!task->Task) return;
    // The task owns its counting task, which owns these handlers. A shared pointer in them would
    // close the circle and keep them all alive.
    const std::weak_ptr<VOUserMiniTask> held = task;
    task->Task->OnTaskProgress.Connect(this, [this, held](const GameTask&) {
        if (const UserMiniTaskPointer changed = held.lock()) bus->Publish(UpdateMiniTaskMessage(this, changed));
    });
    task->Task->OnTaskFulfilled.Connect(this, [this, held](const GameTask&) {
        if (const UserMiniTaskPointer fulfilled = held.lock()) Evaluate(fulfilled);
    });
    // Must come before Evaluate, since ReceiveEvaluation looks for the task in this list.
    userTasks.push_back(task);
    if (task->Task->IsFinished()) Evaluate(task);  // The last game ended before it was asked.
}

void MiniTaskManager::AddAll(const std::vector<UserMiniTaskPointer>& newTasks) {
    for (const UserMiniTaskPointer& task : newTasks) {
        if (!task) continue;
        Add(task, 0);
        // Task is still null when the template is missing or no counting task could be created.
        if (task->Task) task->Task->Recount();  // "Have eight kinds of trees": some may stand there.
    }
    bus->Publish(MiniTasksReceivedMessage(this));
}

// --- New ones

void MiniTaskManager::OnTick() {
    constexpr int Pause = 10;
    // Every tenth tick asks for a task. During the tutorial the count stands still, because the
    // increment isn't reached.
    if (InTutorial() || ++ticks < Pause) return;
    ticks = 0;
    GenerateTask();
}

void MiniTaskManager::ExecuteAction(const TutorialFulfilledAction& action) {
    if (action.Type == FulfilledActionType::GenerateTasks) GenerateTask();
}

void MiniTaskManager::GenerateTask() {
    constexpr size_t Most = 5;
    // With four tasks another is asked for, with five none. Tasks that arrive with an evaluation
    // aren't held to this number.
    if (userTasks.size() < Most) service->generateTask(0);
}

// --- One is done

void MiniTaskManager::Evaluate(const UserMiniTaskPointer& task) {
    // While an answer is awaited, further reports of the same task send nothing.
    if (!std::exchange(task->Evaluating, true)) service->evaluateUserTask(0, task->Id);
}

// The next step asks again. But the answer may have got lost when the task was done already.
void MiniTaskManager::OnEvaluationFailed() {
    // The error doesn't tell which task it was about, so each one may ask again.
    for (const UserMiniTaskPointer& task : userTasks) task->Evaluating = false;
    RefreshAtNextTick();
}

void MiniTaskManager::ReceiveEvaluation(const EvaluateUserTaskResponse& answer) {
    // Granted before the task is looked up, so the experience counts even if the task has left the
    // list.
    if (answer.TaskDone) levels->GrantedXp(answer.GrantedXp);
    const UserMiniTaskPointer task = GetUserTask(answer.UserTaskId);
    if (!task) return OnEvaluationFailed();
    if (!answer.TaskDone) {
        // Evaluating is still set during the update, so a report of fulfilment from it sends no
        // new question. Clearing it first would allow a loop.
        task->Task->UpdateProgress(answer.Progress);  // It doesn't ask again at once.
        task->Evaluating = false;
        return;
    }
    task->Task->Done();
    // The local pointer keeps the task alive for the popup and the message below.
    std::erase(userTasks, task);
    const auto* user = Service<IUserManager>()->User();
    // The setting decides about the popup only; the message goes out either way.
    if (user && user->PopupNotificationFilterLevel == NotificationFilter::Miniquests) Celebrate(*task, answer);
    bus->Publish(MiniTaskDoneMessage(this, task));
    if (!answer.NewTasks.empty()) AddAll(answer.NewTasks);
}

void MiniTaskManager::Celebrate(const VOUserMiniTask& task, const EvaluateUserTaskResponse& answer) {
    constexpr double Remembered = 180;  // Seconds: a new level brings much to read. Later one wonders what it was for.
    auto data = std::make_shared<MiniTaskFinishedNotificationData>();
    data->Title = Loca::Get("popup_taks_done_title");
    data->SubTitle = Loca::Get("popup_taks_done_text");
    // Bare, it would read like the next one.
    const TextTokens text{{"task", TaskUtils::GetTaskText(task.TaskTemplate->Name, task.TaskTemplate->Task)}};
    data->Content = Loca::Get("popup_taks_done_task", text);
    data->Icon = task.TaskTemplate->GetBigSpriteName();
    data->Priority = PopupPriority::PriorityEmailReminder;
    data->IsPraise = true;
    data->ShowInForeignPark = true;  // Such as for help there.
    // The deadline is fixed now: made at second 1000, the popup is over from second 1180 on.
    data->IsOver = [forgotten = RealTime() + Remembered] { return RealTime() >= forgotten; };
    data->ClosesAfter = 5;
    data->AdditionalData = {PopupDisplayData::Experience(answer.GrantedXp ? answer.GrantedXp->XpGranted : 0)};
    const NotificationButtons buttons{{TextButton("alert_button_ok")}};
    // In the tutorial the plain popup goes out with the longer text and without an achievement.
    if (InTutorial()) return bus->Publish(Popup<StandardNotification>(this, data, buttons));
    data->Content = data->InShort = Loca::Get("popup_taks_done_in_short", text);
    data->Achievement = GetAchievementForMiniTask(task);
    bus->Publish(Popup<MiniTaskFinishedNotification>(this, data, buttons));
}

// --- Achievements like it

static std::vector<std::string> ComparableParts(const std::string& task) {
    std::vector<std::string> parts = Split(task, ':');
    // These names count as one kind, so "trash:5" and "removetrash:5" agree in both parts.
    if (parts.front() == "trash" || parts.front() == "emptycans") parts.front() = "removetrash";
    return parts;
}

static int EqualParts(const std::vector<std::string>& one, const std::vector<std::string>& other) {
    // Counts equal parts from the front up to the first difference or the end of the shorter list:
    // "build:3:7" and "build:3:9" give 2.
    return static_cast<int>(std::ranges::mismatch(one, other).in1 - one.begin());
}

// At which level the player can have what the task is about.
int MiniTaskManager::LowestLevelOf(const TaskText& text) const {
    // Stays like this for other types of task and when no card matches. Negated in the rank, it
    // then loses against real, lower levels.
    int lowest = 9999;
    if (text.Type() != "build" && text.Type() != "buildnew") return lowest;
    const auto category = text.Parts.size() > 2 ? ParseWhole(text.Parts[2]) : std::nullopt;
    for (const CardPointer& card : cards->GetCards()) {
        if (category == card->Category) lowest = std::min(lowest, card->Price.MinLevel);
    }
    return lowest;
}

// What has more in common; then what has got farther; then what comes at a lower level.
UserAchievementPointer MiniTaskManager::GetAchievementForMiniTask(const VOUserMiniTask& task) const {
    const std::vector<std::string> wanted = ComparableParts(task.TaskTemplate->Task);
    // For "build:3:7" the first two parts must agree, so "build:4:7" is out with one. A task of
    // one or two parts needs only the first.
    const int least = wanted.size() > 2 ? 2 : 1;
    UserAchievementPointer best;
    std::tuple<int, float, int> bestRank;
    for (const UserAchievementPointer& achievement : achievements->GetUserAchievements()) {
        if (achievement->IsFinished() || !achievement->Task) continue;
        const std::string& text = achievement->Template->Task;
        const int equal = EqualParts(wanted, ComparableParts(text));
        if (equal < least) continue;
        // Tuples compare from left to right. The level is negated so that the lower one wins: (2,
        // 0.5, -4) beats (2, 0.5, -9).
        const std::tuple rank(equal, achievement->Task->CurrentProgress(), -LowestLevelOf(TaskText(text)));
        // On a tie the achievement found earlier stays.
        if (best && rank <= bestRank) continue;
        best = achievement;
        bestRank = rank;
    }
    return best;
}

}  // namespace Verantis::Pavilo
