/*
 * Declares the popup with the tasks about one animal, the data it is opened with and the row for a
 * single task. The popup receives its data in ProcessData and passes the tasks to a list of rows.
 * Each row owns the guide that decides about its button.
 */
#pragma once

#include "progress/collections/TaskCollectionGuide.h"
#include "progress/collections/TaskCollectionPopups.h"
#include "ui/parts/ListProvider.h"

namespace Verantis::Pavilo {

// A task with a button that leads to where it can be done.
class TaskCollectionTaskViewModel : public ViewModelBehavior {
public:
    void SetData(const TaskCollectionTaskPointer& task);
    void Bind(Bindings& bind) override;

private:
    void ButtonClicked();
    void ShowGenderInfo();

    // Empty until SetData has run, so the button's handler relies on a row having been filled. It
    // is replaced as a whole with each new task.
    std::optional<TaskCollectionGuide> guide;
    Ref<Label> title, description, buttonText;
    Ref<Image> icon, buttonIcon;
    Ref<ProgressBarWithText> progress;
    Ref<Button> actionButton;
    Ref<SceneObject> notAvailable, finished, genderInfoButton;
};

class TaskCollectionEntryNotificationData : public INotificationData {
public:
    // May be empty; the popup then shows neither a card nor rows.
    std::vector<TaskCollectionTaskPointer> Tasks;
};

// All tasks about one animal.
class TaskCollectionEntryNotification : public AbstractNotification<TaskCollectionEntryNotificationData> {
public:
    void Bind(Bindings& bind) override;
    std::shared_ptr<INotificationData> ExampleData() const override;

protected:
    void ProcessData(TaskCollectionEntryNotificationData& data) override;

private:
    Ref<Image> closeUp;
    ListProvider<TaskCollectionTaskViewModel, TaskCollectionTaskPointer> tasks;
};

}  // namespace Verantis::Pavilo
