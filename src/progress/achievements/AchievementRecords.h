#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "backend/ILevel.h"
#include "engine/data/DateTime.h"
#include "tasks/Task.h"

namespace Verantis::Pavilo {

// A goal for a long time. Those of one name are steps: each quality has a trophy of its own.
struct VOAchievement {
    int Id = 0;
    std::string Name;
    int Quality = 1;       // 1 to 7.
    std::string Task;      // What is counted.
    std::string TaskName;  // The key of the text that describes it.

    std::string Title() const;
    std::string Description() const;
    std::string Trophy() const;  // A sprite.
    void Fields(JsonFields& json) {
        json("id", Id)("name", Name)("quality", Quality)("task", Task)("task_name", TaskName);
    }
};
using AchievementPointer = std::shared_ptr<VOAchievement>;

struct VOUserAchievement {
    int Id = 0;
    std::optional<DateTime> Finished;
    int AchievementTemplateId = 0;
    AchievementPointer Template;
    TaskPointer Task;         // Null when nobody understands what is to be counted.
    bool Evaluating = false;  // The back end was asked whether it is done.

    bool IsFinished() const { return Finished.has_value(); }
    void Fields(JsonFields& json) { json("id", Id)("finished", Finished)("achievement_id", AchievementTemplateId); }
};
using UserAchievementPointer = std::shared_ptr<VOUserAchievement>;

// A goal that the device's game service knows under a name of its own.
struct VOGooglePlayAchievement {
    std::string TaskString;
    std::string GoogleId;
    TaskPointer TaskObject;  // While it is counted.
    void Fields(JsonFields& json) { json("task", TaskString)("google_id", GoogleId); }
};

// What a finished achievement has brought. The back end has booked it.
struct VOAchievementRewards {
    int BalanceGain = 0;
    int BalancePremiumGain = 0;
    void Fields(JsonFields& json) { json("balance_gain", BalanceGain)("balance_premium_gain", BalancePremiumGain); }
};

struct UserAchievementData {
    UserAchievementPointer UserAchievement;
    bool WasFinished = false;
    bool AchievementDone = false;  // Just now.
    bool Error = false;
    float Progress = 0;
    void Fields(JsonFields& json) {
        json("user_achievement", UserAchievement)("was_finished", WasFinished)("achievement_done", AchievementDone);
        json("error", Error)("progress", Progress);
    }
};

struct EvaluateUserAchievementResponse {
    int UserAchievementId = 0;
    bool AchievementDone = false;
    bool Error = false;
    float RealProgress = 0;  // As the back end has counted.
    VOAchievementRewards Rewards;
    std::shared_ptr<ReceivedXp> GrantedXp;
    void Fields(JsonFields& json) {
        json("user_achievement_id", UserAchievementId)("achievement_done", AchievementDone)("error", Error);
        json("progress", RealProgress)("achievement_rewards", Rewards)("granted_xp", GrantedXp);
    }
};

}  // namespace Verantis::Pavilo
