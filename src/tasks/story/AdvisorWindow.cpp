/*
 * Shows the list of unlocked story tasks beside the details of one of them, and tells what is
 * still to come. ShowTasks rebuilds it all from the manager, at the start and whenever tasks or
 * answers arrive. WindowAction holds the id of the task on display, so a rebuild stays with it,
 * and MarkRead uses the same id to know what the player has seen.
 */
#include "tasks/story/AdvisorWindow.h"

#include <algorithm>

#include "backend/IUserManager.h"
#include "core/DateUtils.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/ScrollView.h"
#include "tasks/story/StoryTaskManager.h"
#include "tasks/story/StoryTaskMessages.h"
#include "tasks/story/StoryTaskService.h"

namespace Verantis::Pavilo {

static const Views<AdvisorWindow, StoryTaskSelectionViewModel> knownAdvisorWindow;

// --- One of the list

void StoryTaskSelectionViewModel::Bind(Bindings& bind) {
    bind("NewIcon", newIcon)("FulfilledIcon", fulfilledIcon)("Title", title)("Info", info)("Toggle", toggle);
}

static DateTime LastDate(const StoryTaskInfo& task) {
    std::optional<DateTime> last;
    // An empty optional is less than any date, so sub-tasks without one don't count. If none has a
    // date, the server's present time stands in.
    for (const UserStorySubTaskPointer& each : task.SubTasks) last = std::max(last, each->CompleteDate);
    return last.value_or(Service<IUserManager>()->ServerTime()).UniversalToLocal();
}

void StoryTaskSelectionViewModel::SetData(const StoryTaskInfo& task) {
    title->SetText(task.Task->Title());
    newIcon->SetShown(!task.Read());
    fulfilledIcon->SetShown(task.IsFullfilled());
    const std::string level = Loca::Get("story_task_view_model_level", {{"level", task.Task->Level}});
    // An open task shows its level only; the date of completion is added to fulfilled ones.
    if (!task.IsFullfilled()) return info->SetText(level);
    const std::string date = DateUtils::DateOnlyString(LastDate(task));
    info->SetText(level + " - " + Loca::Get("story_task_view_model_task_done_at", {{"date", date}}));
}

void StoryTaskSelectionViewModel::Select() { toggle->SetValue(true); }

// --- The window

void AdvisorWindow::Bind(Bindings& bind) {
    bind("List", list)("StoryTasks", storyTasks)("Detail", detail)("Story", story)("Nothing", nothing);
    bind("Next", next)("NextRoom", nextRoom);
    bind("SelectTask", &AdvisorWindow::SelectTask);
}

void AdvisorWindow::Init() {
    ShowTasks();
    // The list must be filled before it can scroll to its end, where the tasks of the highest
    // level stand.
    list->ShowEnd();
    Listen<StoryTasksReceivedMessage>(&AdvisorWindow::ShowTasks);
    Listen<StoryTaskReceivedMessage>(&AdvisorWindow::ShowTasks);
    Listen<StoryTaskDoneMessage>(&AdvisorWindow::ShowTasks);
    // An evaluated sub-task can change progress without the whole story being done, and then none
    // of the messages above is sent.
    Listen(Service<StoryTaskService>()->evaluateUserStorySubTask.OnComplete, &AdvisorWindow::ShowTasks);
}

// The latest is shown, or the one that the player has chosen or comes back to. It counts as read when they have chosen
// it, or leave it.
void AdvisorWindow::ShowTasks() {
    storyTasks.UpdateData(Service<IStoryTaskManager>()->GetUnlockedTasks());
    const std::optional<int> nextLevel = Service<IStoryTaskManager>()->LevelOfNextTask();
    const bool hasLater = Service<IStoryTaskManager>()->HasTasksForLater();
    nextRoom->SetActive(nextLevel || hasLater);
    // When the player is at level 10, has every task up to there, and the next comes at 12, the
    // first text is shown with 12. The other two apply when tasks within the present level are
    // still to arrive, with or without a higher one after them. If there is neither, the row is
    // hidden and the 0 below is not seen.
    const char* when = !hasLater   ? "advisor_window_next"
                       : nextLevel ? "advisor_window_next_latest"
                                   : "advisor_window_next_later";
    next->SetText(Loca::Get(when, {{"level", nextLevel.value_or(0)}}));
    const bool hasAny = !storyTasks.Items().empty();
    detail->Host().SetActive(hasAny);
    nothing->SetShown(!hasAny);
    // Going on with an empty list would make size() - 1 wrap around to a huge index.
    if (!hasAny) return;
    const auto& tasks = storyTasks.Items();
    const auto wanted = std::ranges::find_if(
        tasks, [this](const auto& each) { return WindowAction && each.Task->Id == WindowAction->Task; });
    // The list is sorted by level, so the last is the latest: of four tasks with none wanted,
    // index 3.
    const size_t shown = wanted == tasks.end() ? tasks.size() - 1 : wanted - tasks.begin();
    ShowDetail(tasks[shown]);
    storyTasks.GetComponents()[shown]->Select();
}

void AdvisorWindow::ShowDetail(const StoryTaskInfo& task) {
    detail->SetTask(task);
    // From now on ShowTasks finds this task as the wanted one, so a newer arrival doesn't push it
    // off the display.
    WindowAction = std::make_shared<AdvisorWindowAction>(task.Task->Id);
    // Settles the announcements of this task, so that no popup tells of what is already on
    // display.
    Service<IStoryTaskManager>()->StoryTaskShown(task.Task->Id);
}

void AdvisorWindow::SelectTask(SceneObject& control) {
    const StoryTaskInfo* selected = storyTasks.ItemOf(control);
    if (!selected) return;
    MarkRead();  // The one that was shown so far.
    // MarkRead goes by WindowAction, which is replaced here. It therefore runs once before, for
    // the old task, and once after, for the new one.
    ShowDetail(*selected);
    story->SetOffset({});
    MarkRead();
    // Renews the icons for unread tasks. This comes last because selected points to an item of
    // this very list.
    storyTasks.UpdateData(Service<IStoryTaskManager>()->GetUnlockedTasks());
}

void AdvisorWindow::DeInit() { MarkRead(); }

void AdvisorWindow::MarkRead() const {
    const Service<IStoryTaskManager> manager;
    for (const StoryTaskInfo& task : manager->GetUnlockedTasks()) {
        // Tasks that are read already are left out, so the server isn't told again each time the
        // window closes or another task is chosen.
        if (WindowAction && task.Task->Id == WindowAction->Task && !task.Read()) manager->StoryTaskRead(task.Task->Id);
    }
}

}  // namespace Verantis::Pavilo
