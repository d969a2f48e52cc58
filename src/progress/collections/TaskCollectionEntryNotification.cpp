/*
 * Shows the tasks about one animal in a popup, each with its progress and a button towards the
 * next step. ProcessData hands the tasks to the list, and SetData fills each row. What the button
 * says, whether it is usable and where it leads comes from a TaskCollectionGuide that the row
 * keeps until it gets another task. A click closes the popup first and then lets the guide act.
 */
#include "progress/collections/TaskCollectionEntryNotification.h"

#include "cards/CardImage.h"
#include "core/ILocalization.h"
#include "core/StringUtils.h"
#include "engine/layout/Views.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Label.h"
#include "ui/parts/ProgressBarWithText.h"

namespace Verantis::Pavilo {

static const Views<TaskCollectionEntryNotification, TaskCollectionTaskViewModel> knownTaskCollectionEntryNotification;

// --- A task

void TaskCollectionTaskViewModel::Bind(Bindings& bind) {
    bind("Title", title)("Description", description)("TaskIcon", icon)("Progress", progress);
    bind("ActionButton", actionButton)("ButtonText", buttonText)("ButtonIcon", buttonIcon);
    bind("NotAvailable", notAvailable)("Finished", finished)("GenderInfoButton", genderInfoButton);
    bind("ButtonClicked", &TaskCollectionTaskViewModel::ButtonClicked);
    bind("ShowGenderInfo", &TaskCollectionTaskViewModel::ShowGenderInfo);
}

void TaskCollectionTaskViewModel::SetData(const TaskCollectionTaskPointer& task) {
    // Builds a new guide, since a guide judges its task only once, in its constructor. The lines
    // below and ButtonClicked rely on it, so it has to come first.
    guide.emplace(task);
    title->SetText(Loca::Get("task_type_" + task->Type() + "_name"));
    description->SetText(TaskUtils::GetTaskCollectionTaskDescription(*task));
    icon->SetSpriteName(TaskUtils::GetTaskCollectionTaskIcon(task->Type()));
    progress->SetText(StringUtils::FormatNumber(task->Progress) + " / " + StringUtils::FormatNumber(task->Target));
    // A task that is done fills the bar whatever its numbers say, and isn't divided at all.
    // Otherwise 3 of 4 gives 0.75; without the casts the whole numbers would divide to 0.
    progress->SetProgress(task->IsDone() ? 1 : static_cast<float>(task->Progress) / static_cast<float>(task->Target));

    const bool leadsSomewhere = guide->State() != TaskCollectionTaskState::None;
    actionButton->SetShown(leadsSomewhere);
    actionButton->SetUsable(guide->MayGo());
    buttonText->SetText(guide->ButtonText());
    buttonIcon->SetSpriteName(guide->ButtonIcon());
    // A task without a next step is either done or can't be advanced at present; only the latter
    // gets this mark.
    notAvailable->SetActive(!leadsSomewhere && !task->IsDone());
    finished->SetActive(task->IsDone());
    // NoCoupleAvailable is set while the guide looks for animals that live apart, which it also
    // does for tasks that aren't about breeding. Hence the second condition.
    genderInfoButton->SetActive(guide->NoCoupleAvailable() && task->IsBreed());
}

void TaskCollectionTaskViewModel::ButtonClicked() {
    // The popup goes before the guide acts, because the guide may open a window or another popup.
    // This row is still needed afterwards, for its guide and as the sender, so it must exist until
    // the method returns.
    Need(Host().GetInParents<NotificationView>()).CloseInstant();
    guide->Go(this);
}

void TaskCollectionTaskViewModel::ShowGenderInfo() {
    // Closes the current popup before the explanation opens, so the two don't lie on top of each
    // other.
    bus->Publish(CloseCurrentPopupMessage(this));
    ShowPopup(Loca::Get("task_collection_gender_info_description_label"),
              Loca::Get("task_collection_gender_info_title_label"), "error");
}

// --- The popup

void TaskCollectionEntryNotification::Bind(Bindings& bind) { bind("CloseUpImage", closeUp)("Tasks", tasks); }

std::shared_ptr<INotificationData> TaskCollectionEntryNotification::ExampleData() const {
    auto data = std::make_shared<TaskCollectionEntryNotificationData>();
    // Needs at least one collection with at least one entry, as front() must not be called on an
    // empty list.
    data->Tasks = Service<ITaskCollectionsManager>()->Collections().front()->Entries.front()->Tasks;
    return data;
}

void TaskCollectionEntryNotification::ProcessData(TaskCollectionEntryNotificationData& data) {
    // The first task's card stands for all, as the tasks are about the same animal. Without tasks
    // there is no card to show, and front() must not be called.
    CardImage::Show(*closeUp, data.Tasks.empty() ? nullptr : data.Tasks.front()->Card);
    tasks.UpdateData(data.Tasks);
}

}  // namespace Verantis::Pavilo
