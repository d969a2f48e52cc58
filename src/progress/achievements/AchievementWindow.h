/*
 * Declares the achievement window, the row it repeats for each achievement, and the action that
 * opens it at a certain one. The window hands chosen achievements to its list provider, which is
 * typed on the row's view model and the achievement pointer; SetData then fills a row. The two
 * categories share one list, and the toggle tells which of them is in it.
 */
#pragma once

#include "progress/achievements/AchievementRecords.h"
#include "ui/parts/SwipeList.h"
#include "ui/windows/BaseWindow.h"

namespace Verantis::Pavilo {

// Opens the window at one of them.
class AchievementWindowAction : public BaseWindowAction {
public:
    explicit AchievementWindowAction(UserAchievementPointer achievement) : Achievement(std::move(achievement)) {}
    // Shares ownership, so the achievement stays alive as long as the action does, even if the
    // manager replaces its list.
    const UserAchievementPointer Achievement;
};

class UserAchievementViewModel : public ViewModelBehavior {
public:
    void SetData(const UserAchievementPointer& achievement);
    void Bind(Bindings& bind) override;

private:
    Ref<Label> title, task, finished;
    Ref<Image> trophy, icon;
    Ref<ProgressBarWithText> progress;
};

// The player's achievements: the next step of each that is open, and all that are done.
class AchievementWindow : public ActionWindow<AchievementWindowAction> {
public:
    void Bind(Bindings& bind) override;

protected:
    void Init() override;

private:
    void ShowAnew();
    void ShowIncompleted();
    void ShowCompleted();
    // Both categories end here, so the list and the empty state can't disagree.
    void Show(const std::vector<UserAchievementPointer>& chosen);
    void RefreshProgress();
    void OnAchievementTaskClicked(SceneObject& control);
    void ShowGameService();
    SwipeListContentProvider<UserAchievementViewModel, UserAchievementPointer> achievements;
    // On while the open achievements are listed, off for the finished ones.
    Ref<Toggle> startCategory;
    Ref<Label> emptyState;
    Ref<Widget> gameService;
    Ref<ProgressBarWithText> finishedProgress;
};

}  // namespace Verantis::Pavilo
