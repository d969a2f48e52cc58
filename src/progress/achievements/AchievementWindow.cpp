/*
 * Fills the achievement window and its rows from the achievement manager's list. Init shows what
 * the manager already holds, then asks the server; when an answer arrives, ShowAnew rebuilds the
 * chosen category from the manager. Both categories pass through Show, which also decides about
 * the empty state, while RefreshProgress counts over the whole list. A click on a row remembers
 * the achievement in WindowAction before it leaves, so that a later Init can jump back to it.
 */
#include "progress/achievements/AchievementWindow.h"

#include <algorithm>

#include "core/DateUtils.h"
#include "core/ILocalization.h"
#include "engine/layout/Views.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Label.h"
#include "progress/achievements/AchievementManager.h"
#include "progress/achievements/AchievementRecords.h"
#include "progress/achievements/AchievementService.h"
#include "services/IGooglePlayGamesManager.h"
#include "ui/parts/ProgressBarWithText.h"

namespace Verantis::Pavilo {

static const Views<AchievementWindow, UserAchievementViewModel> knownAchievementWindow;

// Serves the single rows as well as the bar for the whole window, so that both use the same
// localized pattern.
static std::string ProgressText(float reached, float target) {
    return Loca::Get("user_achievement_view_model_progress", {{"progressTmp", reached}, {"targetTmp", target}});
}

// --- One of them

void UserAchievementViewModel::Bind(Bindings& bind) {
    bind("Title", title)("Task", task)("Finished", finished)("Trophy", trophy)("Icon", icon)("Progress", progress);
}

// Fills every widget or hides it, so nothing of an achievement shown earlier in the same row
// remains visible.
void UserAchievementViewModel::SetData(const UserAchievementPointer& achievement) {
    const VOAchievement& kind = *achievement->Template;
    title->SetText(kind.Title());
    task->SetText(kind.Description());
    trophy->SetSpriteName(kind.Trophy());
    icon->SetSpriteName("icon_" + kind.Name);
    finished->SetShown(achievement->IsFinished());
    // The date exists only for a finished achievement, so it is read inside this check. It is held
    // in UTC and converted to the player's local time for display.
    if (achievement->IsFinished()) {
        finished->SetText(Loca::Get("user_achievement_view_model_done",
                                    {{"date", DateUtils::DateString(achievement->Finished->UniversalToLocal())}}));
    }
    // The bar needs a task to read from and makes sense only while the achievement is open. The
    // early return below keeps Task from being dereferenced when it is null.
    const bool counts = achievement->Task && !achievement->IsFinished();
    progress->Host().SetActive(counts);
    if (!counts) return;
    progress->SetProgress(achievement->Task->ProgressPercent());
    progress->SetText(ProgressText(achievement->Task->CurrentProgress(), achievement->Task->Target()));
}

// --- The window

void AchievementWindow::Bind(Bindings& bind) {
    bind("Achievements", achievements)("StartCategory", startCategory)("FinishedProgress", finishedProgress);
    bind("EmptyState", emptyState)("GameService", gameService);
    bind("ShowGameService", &AchievementWindow::ShowGameService);
    bind("ShowIncompleted", &AchievementWindow::ShowIncompleted)("ShowCompleted", &AchievementWindow::ShowCompleted);
    bind("OnAchievementTaskClicked", &AchievementWindow::OnAchievementTaskClicked);
}

// What the player sees at once may be old.
void AchievementWindow::Init() {
    const Service<AchievementService> service;
    // The listeners are in place before the requests at the end go out, so no answer can be
    // missed.
    Listen(service->getUserAchievementsAndProgress.OnComplete, &AchievementWindow::ShowAnew);
    Listen(service->evaluateUserAchievement.OnComplete, &AchievementWindow::ShowAnew);
    gameService->SetShown(Service<IGooglePlayGamesManager>()->Auth());
    // On stands for the open achievements; ShowAnew reads this value to know which list to
    // rebuild.
    startCategory->SetValue(true);
    ShowIncompleted();
    RefreshProgress();
    // Has to follow ShowIncompleted, which fills the list that is searched here. The comparison
    // goes by Id, so it also works if the manager holds another object for the same achievement by
    // now.
    if (WindowAction) {
        achievements.JumpToItem([id = WindowAction->Achievement->Id](const auto& each) { return each->Id == id; });
    }
    service->getAchievements();
    // Of these two requests only this one has a listener here, so its answer is what redraws the
    // window.
    service->getUserAchievementsAndProgress();
}

void AchievementWindow::ShowAnew() {
    // Read before the list is filled anew, then restored, so that an answer from the server
    // doesn't throw the player back to another page.
    const int page = achievements.CurrentPageIndex();
    startCategory->Value() ? ShowIncompleted() : ShowCompleted();
    achievements.JumpToPage(page);
    RefreshProgress();
}

void AchievementWindow::ShowGameService() { Service<IGooglePlayGamesManager>()->ShowAchievementUI(); }

// Of each name the lowest that isn't done yet; those that are nearly done first.
void AchievementWindow::ShowIncompleted() {
    // Holds at most one achievement per template name at any time; the loop replaces an entry when
    // a lower quality turns up.
    std::vector<UserAchievementPointer> open;
    for (const UserAchievementPointer& each : Service<IAchievementManager>()->GetUserAchievements()) {
        if (each->IsFinished()) continue;
        const auto same =
            std::ranges::find(open, each->Template->Name, [](const auto& other) { return other->Template->Name; });
        // With open qualities 3, 1, 2 of one name, 3 is taken, 1 replaces it and 2 is skipped, so
        // 1 remains. On equal quality the one found first stays.
        if (same != open.end() && (*same)->Template->Quality <= each->Template->Quality) continue;
        if (same != open.end()) open.erase(same);
        open.push_back(each);
    }
    // Sorts by falling percentage. Achievements without a task count as 0, and the stable sort
    // leaves equal ones in the order in which they were collected.
    std::ranges::stable_sort(open, std::greater(),
                             [](const auto& each) { return each->Task ? each->Task->ProgressPercent() : 0; });
    Show(open);
}

void AchievementWindow::ShowCompleted() {
    // A copy of its own, so that erasing and sorting don't touch the manager's list.
    std::vector<UserAchievementPointer> done = Service<IAchievementManager>()->GetUserAchievements();
    std::erase_if(done, [](const auto& each) { return !each->IsFinished(); });
    // Latest first. This must come after the erasing, because Finished is dereferenced and only
    // finished achievements are sure to be meant by it.
    std::ranges::stable_sort(done, std::greater(), [](const auto& each) { return each->Finished->UnixSeconds(); });
    Show(done);
}

void AchievementWindow::Show(const std::vector<UserAchievementPointer>& chosen) {
    achievements.UpdateData(chosen);
    emptyState->SetShown(chosen.empty());
}

// Counts every quality on its own, unlike the open list, which shows one per name. The total can
// therefore be larger than the number of rows.
void AchievementWindow::RefreshProgress() {
    const auto& all = Service<IAchievementManager>()->GetUserAchievements();
    const auto done =
        static_cast<float>(std::ranges::count_if(all, [](const auto& each) { return each->IsFinished(); }));
    const auto total = static_cast<float>(all.size());
    // Both counts are floats, so 3 of 12 gives 0.25 rather than 0. An empty list gives 0 instead
    // of dividing by zero.
    finishedProgress->SetProgress(total > 0 ? done / total : 0);
    finishedProgress->SetText(ProgressText(done, total));
}

void AchievementWindow::OnAchievementTaskClicked(SceneObject& control) {
    const UserAchievementPointer* achievement = achievements.ItemOf(control);
    // Rows that are finished or have no task lead nowhere, so the click does nothing and the
    // window stays open.
    if (!achievement || (*achievement)->IsFinished() || !(*achievement)->Task) return;
    // Held in a local variable, so it can still run after the window has been closed.
    const auto action = (*achievement)->Task->FindAction();
    if (!action) return;
    WindowAction = std::make_shared<AchievementWindowAction>(*achievement);  // Others lead back to it.
    OnCloseClicked();
    action();
}

}  // namespace Verantis::Pavilo
