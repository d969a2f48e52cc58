/*
 * Joins the player's achievements to their templates, lets a task count each unfinished one, and
 * has the back end confirm it once the task is fulfilled. The templates must arrive first, since
 * an achievement without one is dropped. From then on a fulfilled task leads to Evaluate, and the
 * answer to ReceiveEvaluation, which either corrects the task's progress or marks the achievement
 * finished, refreshes the balance and shows a banner. The Evaluating flag keeps an achievement
 * from being asked about twice at once.
 */
#include "progress/achievements/AchievementManager.h"

#include <algorithm>

#include "backend/Balance.h"
#include "backend/IUserManager.h"
#include "core/EnumerableExtensions.h"
#include "core/ILocalization.h"
#include "core/Logger.h"
#include "core/ServiceLocator.h"
#include "core/ServiceManager.h"
#include "progress/achievements/AchievementRecords.h"
#include "progress/achievements/AchievementService.h"
#include "services/IGooglePlayGamesManager.h"
#include "ui/popups/BannerNotification.h"

namespace Verantis::Pavilo {

static const Offer<IAchievementManager, AchievementManager> offerAchievementManager;

// --- The start

void AchievementManager::InitializeSelf() {
    Listen(service->getAchievements.OnComplete, [this](const std::vector<AchievementPointer>& answer) {
        templates = answer;
        if (achievements.empty()) service->getUserAchievementsAndProgress();
    });
    Listen(service->getUserAchievementsAndProgress.OnComplete, &AchievementManager::ReceiveUserAchievements);
    Listen(service->evaluateUserAchievement.OnComplete, &AchievementManager::ReceiveEvaluation);
    // The next step of a task asks again. But the answer may have got lost when it was done already.
    Listen(service->evaluateUserAchievement.OnError, [this] {
        // The error doesn't say which achievement it concerns, so the flag is cleared on all of
        // them. One left set would make Evaluate return early.
        for (const UserAchievementPointer& achievement : achievements) achievement->Evaluating = false;
        RefreshAtNextTick();
    });
    StartedWith(service->getUserAchievementsAndProgress);
    // Only the templates are requested here. Their answer triggers the request for the player's
    // achievements, which are matched against them.
    service->getAchievements();
}

void AchievementManager::RefreshAll() {
    service->getUserAchievementsAndProgress();
    levels->RefreshLevel();
    balances->RefreshBalance();
}

// Views may hold them a little longer.
void AchievementManager::DropAchievements() {
    // The tasks are ended explicitly, because a view that still holds an achievement keeps its
    // task alive as well.
    for (const UserAchievementPointer& achievement : achievements) {
        if (achievement->Task) achievement->Task->Done();
    }
    achievements.clear();
}

void AchievementManager::ReceiveUserAchievements(const std::vector<UserAchievementData>& answer) {
    DropAchievements();
    for (const UserAchievementData& data : answer) {
        const UserAchievementPointer& achievement = data.UserAchievement;
        if (!achievement) continue;
        achievement->Template = FindById(templates, achievement->AchievementTemplateId);
        // Skipping these guarantees that each achievement in the list has a Template, which Count
        // and Celebrate use without a check.
        if (!achievement->Template) {
            Logger::Log("[Achievements]There is no achievement " + std::to_string(achievement->AchievementTemplateId));
            continue;
        }
        // Added before Count, which may evaluate at once: ReceiveEvaluation looks the achievement
        // up in this list.
        achievements.push_back(achievement);
        // The back end found it done while answering this request, so it gets its finishing time
        // here and is not counted below.
        if (data.AchievementDone && !data.WasFinished && !data.Error) {
            achievement->Finished = Service<IUserManager>()->ServerTime();
            balances->RefreshBalance();
        }
        if (!achievement->IsFinished()) Count(achievement, data.Progress);
    }
}

void AchievementManager::Count(const UserAchievementPointer& achievement, float progress) {
    achievement->Task = tasks->TryCreateTask(achievement->Template->Task, 0, progress);
    // Without a task the achievement stays in the list but nothing counts it.
    if (!achievement->Task) return;
    // The achievement owns its task and the task holds this handler, so a shared pointer here
    // would form a ring that is never freed.
    achievement->Task->OnTaskFulfilled.Connect(this, [this, self = std::weak_ptr(achievement)](const GameTask&) {
        if (const auto fulfilled = self.lock()) Evaluate(*fulfilled);
    });
    if (achievement->Task->IsFinished()) Evaluate(*achievement);  // The last game ended before it was asked.
}

// --- One is done

void AchievementManager::Evaluate(VOUserAchievement& achievement) {
    // The exchange sets the flag and tests its old value in one step. A finished achievement
    // returns before the flag is touched.
    if (achievement.IsFinished() || std::exchange(achievement.Evaluating, true)) return;
    service->evaluateUserAchievement(achievement.Id);
}

void AchievementManager::ReceiveEvaluation(const EvaluateUserAchievementResponse& answer) {
    // 0 is what the field keeps when the answer leaves it out.
    if (answer.UserAchievementId == 0) throw JsonError("the answer doesn't say which achievement was evaluated");
    const UserAchievementPointer found = FindById(achievements, answer.UserAchievementId);
    // The list may have been replaced since the request, and an achievement finished meanwhile
    // must not be celebrated again.
    if (!found || found->IsFinished()) return;
    VOUserAchievement& achievement = *found;
    if (!answer.AchievementDone && achievement.Task) {
        achievement.Task->UpdateProgress(answer.RealProgress);  // While it is evaluated, it doesn't ask again.
    }
    // Cleared only after UpdateProgress. Were it cleared earlier, a task still fulfilled by the
    // corrected progress could ask again from inside this answer, over and over.
    achievement.Evaluating = false;
    if (answer.Error) Logger::Log("[Achievements]Error trying to evaluate achievement...", LogLevel::Warning);
    if (answer.Error || !answer.AchievementDone) return;
    achievement.Finished = Service<IUserManager>()->ServerTime();
    if (achievement.Task) achievement.Task->Done();
    levels->GrantedXp(answer.GrantedXp);
    balances->RefreshBalance();
    // Whichever it is: the player may have signed in after the first.
    if (const Service<IGooglePlayGamesManager> games; games) games->UnLockAchievement("first_achievement", 100);
    Celebrate(achievement, answer);
}

void AchievementManager::Celebrate(const VOUserAchievement& achievement,
                                   const EvaluateUserAchievementResponse& answer) {
    constexpr double TimeForTask = 0.3;  // One that the same deed has finished is named first.
    const VOAchievement& won = *achievement.Template;
    // GrantedXp may be null, which counts as 0 experience.
    const std::vector gains{PopupDisplayData::Experience(answer.GrantedXp ? answer.GrantedXp->XpGranted : 0),
                            PopupDisplayData::Coins(answer.Rewards.BalanceGain)};
    ShowPopupMessage praise =
        PraiseBanner(this, {.Title = Loca::Get("popup_achievement_granted_title") + " " + won.Title(),
                            .Content = Loca::Get("popup_achievement_granted_for", {{"task", won.Description()}}),
                            .InShort = Loca::Get("popup_achievement_granted_in_short", {{"name", won.Title()}}),
                            .Icon = won.Trophy(),
                            .AdditionalData = gains});
    praise.SetDelay(TimeForTask);
    bus->Publish(praise);
}

}  // namespace Verantis::Pavilo
