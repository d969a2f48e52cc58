/*
 * Shows the mini tasks of the player in a bar of five entries, and the banner that praises a
 * finished one. The bar fills its entries from the task manager whenever tasks arrive or one is
 * done, and passes a progress message on to the entry that holds the task. Details of one task
 * open by a tap or by a tutorial message; playerAsks tells these apart, since only what the player
 * opened closes by itself. The banner adds the achievement that came with its data and leads to
 * the achievement window.
 */
#include "tasks/mini/MiniTaskViews.h"

#include <algorithm>

#include "core/StringUtils.h"
#include "engine/layout/Views.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Input.h"
#include "engine/widgets/Label.h"
#include "park/model/IInstanceManager.h"
#include "park/view/menu/ContextMenu.h"
#include "progress/achievements/AchievementManager.h"
#include "progress/achievements/AchievementRecords.h"
#include "progress/achievements/AchievementWindow.h"
#include "tasks/mini/MiniTaskManager.h"
#include "tasks/mini/MiniTaskMessages.h"
#include "tasks/tutorial/TutorialMessages.h"
#include "ui/parts/LightChaserComponent.h"
#include "ui/parts/ProgressBarWithText.h"
#include "ui/parts/TutorialButton.h"
#include "ui/popups/PopupManager.h"
#include "ui/windows/Navigate.h"

namespace Verantis::Pavilo {

static const Views<MiniTaskViewModel, MiniTaskBarViewModel, MiniTaskFinishedNotification> knownMiniTaskViews;

// --- A task

void MiniTaskViewModel::Bind(Bindings& bind) {
    bind("Icon", icon)("IconButton", iconButton)("TaskInfo", taskInfo)("InfoButton", infoButton);
    bind("TaskLabel", taskLabel)("Progress", progress)("Experience", experience)("Way", way);
}

void MiniTaskViewModel::SetTask(const UserMiniTaskPointer& value) {
    // A refresh often brings the same task again, and then opened details stay open. Another task
    // in this place must not inherit them.
    if (value != task) taskInfo->SetActive(false);
    task = value;
    Host().SetActive(task != nullptr);
    // The Ids follow the task, not the place: a template named "feed" gives "MiniTask_feed" and
    // "MiniTaskDesc_feed". Without a task the bare prefix remains.
    const std::string name = task ? "_" + task->TaskTemplate->Name : "";
    iconButton->Id = "MiniTask" + name;
    infoButton->Id = "MiniTaskDesc" + name;
    if (!task) return;
    icon->SetSpriteName(task->TaskTemplate->GetSmallSpriteName());
    experience->SetText(StringUtils::FormatNumber(task->TaskTemplate->Xp));
    ShowProgress();
}

// Needs a task; callers check that first. The short progress is renewed each time, the long text
// only while the details are open, so they must be filled anew on opening.
void MiniTaskViewModel::ShowProgress() {
    progress->SetText(task->Task->ProgressText());
    if (!taskInfo->Active()) return;
    const std::string text = TaskUtils::GetTaskText(task->TaskTemplate->Name, task->TaskTemplate->Task);
    taskLabel->SetText(text + " " + task->Task->ProgressText());
    way->SetActive(task->Task->FindAction() != nullptr);
}

bool MiniTaskViewModel::TaskInfoVisible() const { return taskInfo->Active(); }
void MiniTaskViewModel::SetTaskInfoVisible(bool value) {
    // Details open only where there is a task. They are activated before ShowProgress, which skips
    // the long text while they are hidden.
    taskInfo->SetActive(value && task);
    if (value && task) ShowProgress();
}

// --- All of them

void MiniTaskBarViewModel::Bind(Bindings& bind) {
    bind("Table", table)("Entry", entryTemplate)("TaskSelected", &MiniTaskBarViewModel::TaskSelected);
    bind("OnTaskDescriptionClicked", &MiniTaskBarViewModel::OnTaskDescriptionClicked);
}

void MiniTaskBarViewModel::OnAwake() {
    constexpr int Places = 5;
    for (int place = 0; place < Places; ++place) {
        entries.emplace_back(&entryTemplate.Instantiate<MiniTaskViewModel>(*table));
        if (auto* sparkle = entries.back()->Host().GetBelow<LightChaserComponent>(true)) {
            // The sparkles start one after the other: at 0, 0.2, 0.4, 0.6 and 0.8 seconds.
            sparkle->SetStartDelay(0.2F * static_cast<float>(place));
        }
        // Hides the entry until Refresh has a task for it.
        entries.back()->SetTask(nullptr);
    }
    bus->Subscribe<MiniTasksReceivedMessage>(this, &MiniTaskBarViewModel::Refresh);
    bus->Subscribe<MiniTaskDoneMessage>(this, &MiniTaskBarViewModel::Refresh);
    bus->Subscribe<MiniTaskTutorialMessage>(
        this, [this](const MiniTaskTutorialMessage& message) { ShowInfoOf(message.TaskString); });
    bus->Subscribe<WindowOpenedMessage>(this, &MiniTaskBarViewModel::HideAskedInfo);
    bus->Subscribe<UpdateMiniTaskMessage>(this, [this](const UpdateMiniTaskMessage& message) {
        // A task that has no entry, such as a sixth one, is passed over here.
        if (MiniTaskViewModel* entry = EntryOf(*message.Task)) entry->ShowProgress();
    });
}

// Compares addresses, not contents: an equal copy of a task isn't found. Null when no entry holds
// it.
MiniTaskViewModel* MiniTaskBarViewModel::EntryOf(const VOUserMiniTask& task) const {
    const auto found = std::ranges::find_if(entries, [&](const auto& entry) { return entry->Task().get() == &task; });
    return found == entries.end() ? nullptr : found->Get();
}

// A click reports the control that was hit, which lies somewhere below the entry that it belongs
// to.
MiniTaskViewModel* MiniTaskBarViewModel::EntryAt(const SceneObject& control) const {
    const auto found =
        std::ranges::find_if(entries, [&](const auto& entry) { return control.IsBelow(&entry->Host()); });
    return found == entries.end() ? nullptr : found->Get();
}

void MiniTaskBarViewModel::Refresh() {
    const auto& tasks = Service<IMiniTaskManager>()->GetUserTasks();
    for (size_t place = 0; place < entries.size(); ++place) {
        // With three tasks the entries 0 to 2 are filled, 3 and 4 are emptied and hidden. Tasks
        // after the fifth are not shown.
        entries[place]->SetTask(place < tasks.size() ? tasks[place] : nullptr);
    }
    // Emptied before it is used, so that the request is met once and later refreshes don't open
    // the details again.
    if (!tasks.empty() && !shownFirst.empty()) ShowInfoOf(std::exchange(shownFirst, ""));
}

void MiniTaskBarViewModel::ShowInfoOf(const std::string& taskString) {
    if (Service<IMiniTaskManager>()->GetUserTasks().empty()) shownFirst = taskString;
    for (const Ref<MiniTaskViewModel>& entry : entries) {
        // At the same time this closes the details of all tasks that don't match.
        entry->SetTaskInfoVisible(entry->Task() && entry->Task()->TaskTemplate->Task == taskString);
    }
}

void MiniTaskBarViewModel::TaskSelected(SceneObject& control) {
    const MiniTaskViewModel* selected = EntryAt(control);
    for (const Ref<MiniTaskViewModel>& entry : entries) {
        // A tap on an entry whose details are open closes them, a tap on another one moves them
        // there. At most one entry is open afterwards.
        entry->SetTaskInfoVisible(entry == selected && !entry->TaskInfoVisible());
    }
    constexpr float LongEnough = 30;
    constexpr double TimeToRead = 3.5;  // Then praise may cover it.
    playerAsks = true;
    bus->Publish(HideContextMenuMessage(this));  // It would lie over the answer.
    auto* popups = PopupManager::Instance();
    if (popups && selected && selected->TaskInfoVisible()) {  // A banner would lie over it.
        popups->LetWatch(TimeToRead);
        popups->PutBannerAside();
    }
    // The old countdown has to go first. After taps at second 0 and second 20 on different
    // entries, the second answer stays until second 50 and isn't cut off at 30.
    StopTasks("HideInfo");
    After(
        LongEnough, [this] { HideAskedInfo(); }, "HideInfo");
}

// It stays until the player goes on.
void MiniTaskBarViewModel::OnFrame(float /*gameSeconds*/) {
    const PointerState& pointer = Need(Input::Current()).Main();
    if (!playerAsks || !pointer.ReleasedNow) return;
    // A release within the bar is left to its own buttons: closing here as well would interfere
    // with TaskSelected, which looks at what is open. A release over nothing counts as outside.
    if (!pointer.Target || !pointer.Target->IsBelow(&Host())) HideAskedInfo();
}

void MiniTaskBarViewModel::HideAskedInfo() {
    // Details that the tutorial opened don't set playerAsks, so neither a tap elsewhere nor an
    // opened window closes them. A second call finds the flag cleared and does nothing.
    if (std::exchange(playerAsks, false)) ShowInfoOf("");
}

void MiniTaskBarViewModel::OnTaskDescriptionClicked(SceneObject& control) {
    const MiniTaskViewModel* entry = EntryAt(control);
    // Stays empty when the control is in no entry, the entry has no task, or there is no place to
    // do it; the click then has no effect.
    const auto action = entry && entry->Task() ? entry->Task()->Task->FindAction() : nullptr;
    if (action) action();
}

// --- One is done

void MiniTaskFinishedNotification::Bind(Bindings& bind) {
    BannerNotification::Bind(bind);
    bind("Achievement", achievementButton)("Trophy", trophy)("AchievementProgress", achievementProgress);
    bind("OnPopupDataClicked", &MiniTaskFinishedNotification::OnPopupDataClicked);
}

void MiniTaskFinishedNotification::ProcessData(INotificationData& data) {
    BannerNotification::ProcessData(data);
    // The cast to a reference throws std::bad_cast for data of any other kind, so this banner must
    // be shown with its own data type.
    achievement = dynamic_cast<MiniTaskFinishedNotificationData&>(data).Achievement;
    const bool isAtHome = Service<IInstanceManager>()->IsOwn();  // The way to the next goal begins there.
    achievementButton->SetActive(achievement && achievement->Task && isAtHome);
    // The trophy and the bar keep their old contents here, but the button has just been hidden.
    if (!achievement || !achievement->Task) return;
    trophy->SetSpriteName(achievement->Template->Trophy());
    achievementProgress->SetProgress(achievement->Task->ProgressPercent());
    achievementProgress->SetText(achievement->Task->ProgressText());
}

void MiniTaskFinishedNotification::OnPopupDataClicked() {
    if (!achievement) return;
    bus->Publish(CloseCurrentPopupMessage(this));
    bus->Publish(OpenWindow<AchievementWindow>(this, std::make_shared<AchievementWindowAction>(achievement)));
}

std::shared_ptr<INotificationData> MiniTaskFinishedNotification::ExampleData() const {
    auto data = std::make_shared<MiniTaskFinishedNotificationData>();
    data->Content = TaskUtils::GetTaskText("feed", "feed:5");
    data->Icon = "feed";
    data->AdditionalData = {PopupDisplayData::Experience(15)};
    const auto& all = Service<IAchievementManager>()->GetUserAchievements();
    // A player without achievements gets an example without one, and ProcessData hides the button.
    if (!all.empty()) data->Achievement = all.front();
    return data;
}

}  // namespace Verantis::Pavilo
