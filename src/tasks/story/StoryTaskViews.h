#pragma once

#include "engine/scene/Tween.h"
#include "progress/LevelUpViews.h"
#include "tasks/story/StoryTaskRecords.h"
#include "ui/parts/LightChaserComponent.h"
#include "ui/parts/ListProvider.h"
#include "ui/popups/BackendNotification.h"

namespace Verantis::Pavilo {

class StorySubTaskViewModel : public ViewModelBehavior {
public:
    void SetData(const UserStorySubTaskPointer& task);
    void Bind(Bindings& bind) override;

private:
    Ref<Label> text, progress;
    Ref<Image> check, icon;
    Ref<CardImage> picture;
};

// A story task: who tells it, what is to be done, and what for.
class StoryTaskViewModel : public ViewModelBehavior {
public:
    void SetTask(const StoryTaskInfo& task);
    void Bind(Bindings& bind) override;

    bool TellsWholeStory = false;  // Not only its end.

private:
    void OnSubTaskClicked(SceneObject& control);
    Ref<Label> title, text;
    Ref<Image> advisor;
    ListProvider<StorySubTaskViewModel, UserStorySubTaskPointer> subTasks;
    ListProvider<RewardViewModel, VOReward> rewards;
};

class StoryTaskNotificationData : public BackendNotificationData {
public:
    bool ShowWhenWindowOpen() const override { return StoryTask.IsFullfilled(); }  // A new one has time.
    StoryTaskInfo StoryTask;
    bool IsSurprise = false;  // It was done before anybody told of it.
};

// The popups that tell of a new task, and of one that is done.
class StoryTaskNotification : public BackendNotification<StoryTaskNotificationData> {
public:
    void Bind(Bindings& bind) override;
    std::shared_ptr<INotificationData> ExampleData() const override;

protected:
    void ProcessData(StoryTaskNotificationData& data) override;

private:
    void ShowTask(int id);
    Ref<StoryTaskViewModel> storyTask;
};
class StoryTaskReceivedNotification : public StoryTaskNotification {
protected:
    void ProcessData(StoryTaskNotificationData& data) override;
};
class StoryTaskDoneNotification : public StoryTaskNotification {
public:
    void Bind(Bindings& bind) override;

protected:
    void ProcessData(StoryTaskNotificationData& data) override;
    void OnShown() override;

private:
    Ref<Label> taskTitle;
    Ref<Image> check;
};

// Jumps up and down while the player has tasks that they haven't read, and rests below windows.
class NewQuestEffect : public ViewModelBehavior {
public:
    void Bind(Bindings& bind) override;
    void OnFrame(float /*gameSeconds*/) override { jump->SetEnabled(!LightChaserComponent::IsCovered()); }

protected:
    void OnAwake() override;
    void Init() override { RefreshRead(); }

private:
    void RefreshRead();
    Ref<Widget> questionMark;
    Ref<LightChaserComponent> sparkle;
    Ref<PropertyTween> jump;
};

}  // namespace Verantis::Pavilo
