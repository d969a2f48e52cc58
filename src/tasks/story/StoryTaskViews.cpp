/*
 * Shows story tasks to the player: as a view with sub-tasks and rewards, in the popups for a new
 * and for a finished task, and as a mark at the advisor's button. The popups first draw the task
 * that came with the news, then ask IStoryTaskManager for its present state, and again whenever
 * StoryTasksReceivedMessage arrives. The mark asks the manager too, and uses the messages only as
 * a signal to do so.
 */
#include "tasks/story/StoryTaskViews.h"

#include <algorithm>

#include "cards/CardImage.h"
#include "cards/ICardManager.h"
#include "core/StringUtils.h"
#include "engine/data/Text.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Label.h"
#include "tasks/story/StoryTaskManager.h"
#include "tasks/story/StoryTaskMessages.h"
#include "tasks/story/StoryTaskRecords.h"
#include "tasks/tutorial/ITutorialManager.h"
#include "ui/windows/Navigate.h"

namespace Verantis::Pavilo {

static const Views<StorySubTaskViewModel, StoryTaskViewModel, StoryTaskReceivedNotification, StoryTaskDoneNotification,
                   NewQuestEffect>
    knownStoryTaskViews;

// --- A sub-task

void StorySubTaskViewModel::Bind(Bindings& bind) {
    bind("Text", text)("Progress", progress)("Check", check)("Icon", icon)("Picture", picture);
}

// The evaluator and the sub-task's catalogue record must be set by now, as both are read
// unchecked.
void StorySubTaskViewModel::SetData(const UserStorySubTaskPointer& task) {
    const GameTask& counted = *task->TaskEvaluator;
    text->SetText(TaskUtils::GetTaskText(task->StorySubTask->Name, task->StorySubTask->Task));
    const std::string target = StringUtils::FormatNumber(counted.Target());
    // The back end may call a task finished while the count here says otherwise; a target of 5
    // then still shows "5/5".
    progress->SetText(task->IsFinished() ? target + "/" + target : counted.ProgressText());
    check->SetShown(task->IsFinished());
    const CardPointer card = Service<ICardManager>()->GetCard(counted.Icon.CardId);
    // Picture and icon exclude each other: with a card, the sprite isn't looked at.
    picture->Host().SetActive(card != nullptr);
    icon->SetShown(!card);
    if (card) return picture->SetCard(card);
    const std::string& sprite = counted.Icon.Sprite;  // Tasks without one are drawn by their type.
    // With no sprite and a Task of "feed:lion", the name is "feed".
    icon->SetSpriteName(sprite.empty() ? Split(task->StorySubTask->Task, ':').front() : sprite);
}

// --- A story task

void StoryTaskViewModel::Bind(Bindings& bind) {
    bind("Title", title)("Text", text)("Advisor", advisor)("SubTasks", subTasks)("Rewards", rewards);
    bind("OnSubTaskClicked", &StoryTaskViewModel::OnSubTaskClicked);
}

// The sub-tasks may not have come yet.
static bool IsDone(const StoryTaskInfo& task) { return !task.SubTasks.empty() && task.IsFullfilled(); }

static std::vector<VOReward> VisibleRewards(const VOStoryTask& task) {
    // Experience leads the list, even when it is 0.
    std::vector<VOReward> visible{{.Type = RewardType::Xp, .Value = task.Xp}};
    std::ranges::copy_if(task.Rewards, std::back_inserter(visible), [](const VOReward& reward) {
        return reward.Type != RewardType::StoredMoney && reward.Type != RewardType::UserTask;
    });
    return visible;
}

void StoryTaskViewModel::SetTask(const StoryTaskInfo& task) {
    title->SetText(task.Task->Title());
    // An open task shows its introduction, a finished one its end. A finished one with
    // TellsWholeStory shows both, with a blank line between them.
    const std::string beginning = !IsDone(task) || TellsWholeStory ? task.Task->Introduction() : "";
    const std::string end = IsDone(task) ? task.Task->End() : "";
    text->SetText(beginning + (beginning.empty() || end.empty() ? "" : "\n\n") + end);
    const std::string character = task.Task->ToldByAdvisor() ? "zoo_director" : "zoo_ranger";
    advisor->SetSpriteName(character + (IsDone(task) ? "_new" : ""));
    // Sorted as a copy, since the caller's task is const. The highest id comes first: 3, 7, 5
    // become 7, 5, 3.
    std::vector<UserStorySubTaskPointer> sorted = task.SubTasks;
    std::ranges::sort(sorted, std::greater(), [](const UserStorySubTaskPointer& each) { return each->Id; });
    subTasks.UpdateData(sorted);
    rewards.UpdateData(VisibleRewards(*task.Task));
}

void StoryTaskViewModel::OnSubTaskClicked(SceneObject& control) {
    const UserStorySubTaskPointer* task = subTasks.ItemOf(control);
    if (!task || (*task)->IsFinished() || InTutorial()) return;
    const auto action = (*task)->TaskEvaluator->FindAction();
    if (!action) return;
    // The popup is told to close first, then the window, and only then the action runs, so that a
    // window it opens isn't the one that gets closed.
    const bool isInPopup = Host().GetInParents<NotificationView>() != nullptr;
    if (isInPopup) bus->Publish(CloseCurrentPopupMessage(this));
    bus->Publish(CloseCurrentWindowMessage(this));
    action();
}

// --- News

void StoryTaskNotification::Bind(Bindings& bind) { bind("StoryTask", storyTask); }

void StoryTaskNotification::ProcessData(StoryTaskNotificationData& data) {
    BackendNotification::ProcessData(data);
    // SetTask reads this flag to choose the text, so it has to be set first.
    storyTask->TellsWholeStory = data.IsSurprise;
    storyTask->SetTask(data.StoryTask);
    Listen<StoryTasksReceivedMessage>([this, id = data.StoryTask.Task->Id] { ShowTask(id); });
    ShowTask(data.StoryTask.Task->Id);
}

// As it is now: the news may have come before the sub-tasks.
void StoryTaskNotification::ShowTask(int id) {
    const std::vector<StoryTaskInfo> unlocked = Service<IStoryTaskManager>()->GetUnlockedTasks();
    const auto task = std::ranges::find_if(unlocked, [id](const StoryTaskInfo& each) { return each.Task->Id == id; });
    // A task that isn't among the unlocked ones leaves the view as it was.
    if (task != unlocked.end()) storyTask->SetTask(*task);
}

std::shared_ptr<INotificationData> StoryTaskNotification::ExampleData() const {
    auto data = std::make_shared<StoryTaskNotificationData>();
    // Throws when no task is unlocked.
    data->StoryTask = Service<IStoryTaskManager>()->GetUnlockedTasks().at(0);
    return data;
}

// News wait for a quiet moment: the player may have done it all meanwhile, and heard of that.
void StoryTaskReceivedNotification::ProcessData(StoryTaskNotificationData& data) {
    StoryTaskNotification::ProcessData(data);
    // The sub-tasks are shared records, so they may have been finished since the news was made.
    // With no sub-tasks yet, the popup stays open.
    if (IsDone(data.StoryTask)) Close();
}

void StoryTaskDoneNotification::Bind(Bindings& bind) {
    StoryTaskNotification::Bind(bind);
    bind("TaskTitle", taskTitle)("Check", check);
}

void StoryTaskDoneNotification::ProcessData(StoryTaskNotificationData& data) {
    StoryTaskNotification::ProcessData(data);
    taskTitle->SetText(Loca::Get("story_task_done_popup_task_title", {{"task", data.StoryTask.Task->Title()}}));
    check->Host().SetLocalScale({0, 0, 1});  // Until the popup has opened.
}

void StoryTaskDoneNotification::OnShown() {
    // Grows a little beyond full size before it settles, 0.6 seconds after the start.
    TweenTo(check->Host(), TweenProperty::Scale, {1, 1, 1}, {.Duration = 0.4F, .Delay = 0.2F, .Shape = Ease::BackOut});
}

// --- The question mark at the advisor's button

void NewQuestEffect::Bind(Bindings& bind) { bind("QuestionMark", questionMark)("Sparkle", sparkle); }

// The tween has to exist before the first RefreshRead, which plays or resets it.
void NewQuestEffect::OnAwake() {
    jump = &questionMark->Host().Add<PropertyTween>(TweenProperty::Scale);
    jump->To = {1.25F, 1.25F, 1};
    jump->Swing = true;
    jump->Shape = Ease::QuadraticInOut;
    jump->Duration = 0.45F;
    bus->Subscribe<StoryTaskReceivedMessage>(this, &NewQuestEffect::RefreshRead);
    bus->Subscribe<StoryTaskDoneMessage>(this, &NewQuestEffect::RefreshRead);
    bus->Subscribe<StoryTasksReceivedMessage>(this, &NewQuestEffect::RefreshRead);
    bus->Subscribe<StoryTaskReadMessage>(this, &NewQuestEffect::RefreshRead);
}

// Without a manager nothing counts as new, and the mark stays hidden.
void NewQuestEffect::RefreshRead() {
    const Service<IStoryTaskManager> storyTasks;
    const bool hasNew = storyTasks && storyTasks->HasNewStoryTasks();
    questionMark->SetShown(hasNew);
    sparkle->IsActive = hasNew;
    hasNew ? jump->Play() : jump->Reset();
}

}  // namespace Verantis::Pavilo
