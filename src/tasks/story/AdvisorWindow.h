#pragma once

#include "tasks/story/StoryTaskViews.h"
#include "ui/parts/ScrollViewFader.h"
#include "ui/windows/BaseWindow.h"

namespace Verantis::Pavilo {

class StoryTaskSelectionViewModel : public ViewModelBehavior {
public:
    void SetData(const StoryTaskInfo& task);
    void Select();  // Tells nobody.
    void Bind(Bindings& bind) override;

private:
    Ref<Widget> newIcon, fulfilledIcon;
    Ref<Label> title, info;
    Ref<Toggle> toggle;
};

// Opens the window at one of the tasks.
class AdvisorWindowAction : public BaseWindowAction {
public:
    explicit AdvisorWindowAction(int task) : Task(task) {}
    const int Task;
};

// The story tasks of the player, and all about one of them.
class AdvisorWindow : public ActionWindow<AdvisorWindowAction> {
public:
    void Bind(Bindings& bind) override;

protected:
    void Init() override;
    void DeInit() override;

private:
    void ShowTasks();
    void ShowDetail(const StoryTaskInfo& task);
    void SelectTask(SceneObject& control);
    void MarkRead() const;  // What is shown.
    ListProvider<StoryTaskSelectionViewModel, StoryTaskInfo> storyTasks;
    Ref<StoryTaskViewModel> detail;
    Ref<ScrollViewFader> list;
    Ref<ScrollView> story;
    Ref<Widget> nothing;
    Ref<SceneObject> nextRoom;
    Ref<Label> next;
};

}  // namespace Verantis::Pavilo
