#pragma once

#include <array>
#include <vector>

#include "progress/achievements/AchievementRecords.h"
#include "tasks/mini/MiniTaskRecords.h"
#include "ui/popups/BannerNotification.h"
#include "ui/popups/Popups.h"

namespace Verantis::Pavilo {

class TutorialButton;

// A task at the edge of the park: an icon and how far it has got. It tells more when it is tapped.
class MiniTaskViewModel : public ViewModelBehavior {
public:
    void SetTask(const UserMiniTaskPointer& value);  // Null: nothing is to be seen.
    const UserMiniTaskPointer& Task() const { return task; }
    void ShowProgress();
    bool TaskInfoVisible() const;
    void SetTaskInfoVisible(bool value);
    void Bind(Bindings& bind) override;

private:
    UserMiniTaskPointer task;
    Ref<Image> icon;
    Ref<SceneObject> taskInfo;
    Ref<SceneObject> way;  // There is a place to do it.
    Ref<TutorialButton> iconButton, infoButton;
    Ref<Label> progress, taskLabel, experience;
};

class MiniTaskBarViewModel : public ViewModelBehavior {
public:
    void Bind(Bindings& bind) override;
    void OnFrame(float gameSeconds) override;

protected:
    void OnAwake() override;
    void Init() override { HideAskedInfo(); }  // Its time has stood still while the menu was hidden.

private:
    MiniTaskViewModel* EntryOf(const VOUserMiniTask& task) const;
    MiniTaskViewModel* EntryAt(const SceneObject& control) const;
    void Refresh();
    void ShowInfoOf(const std::string& taskString);
    void TaskSelected(SceneObject& control);
    void HideAskedInfo();
    void OnTaskDescriptionClicked(SceneObject& control);
    std::vector<Ref<MiniTaskViewModel>> entries;
    Ref<SceneObject> table;
    Template entryTemplate;
    bool playerAsks = false;
    std::string shownFirst;  // Asked for before the tasks were there.
};

class MiniTaskFinishedNotificationData : public INotificationData {
public:
    UserAchievementPointer Achievement;  // That the task has brought nearer. Null: there is none.
};

class MiniTaskFinishedNotification : public BannerNotification {
public:
    void Bind(Bindings& bind) override;
    std::shared_ptr<INotificationData> ExampleData() const override;

protected:
    void ProcessData(INotificationData& data) override;

private:
    void OnPopupDataClicked();
    UserAchievementPointer achievement;
    Ref<Image> trophy;
    Ref<SceneObject> achievementButton;
    Ref<ProgressBarWithText> achievementProgress;
};

}  // namespace Verantis::Pavilo
