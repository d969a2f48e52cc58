/*
 * Declares the achievement list that other code reads and the manager that keeps it. Readers use
 * IAchievementManager, while the manager fills the list from the answers of AchievementService and
 * empties it when it is shut down.
 */
#pragma once

#include <vector>

#include "core/Initializer.h"
#include "progress/achievements/AchievementRecords.h"

namespace Verantis::Pavilo {

class AchievementService;
class IBalanceProvider;

class IAchievementManager {
public:
    virtual ~IAchievementManager() = default;
    virtual const std::vector<UserAchievementPointer>& GetUserAchievements() const = 0;
};

// Lets the player's achievements count, and asks the back end when one seems to be done.
class AchievementManager : public InitializableService, public IAchievementManager {
public:
    AchievementManager(IMessageBus* bus, AchievementService* service, ITaskFactory* tasks, IUserLevelProvider* levels,
                       IBalanceProvider* balances)
        : InitializableService(bus), service(service), tasks(tasks), levels(levels), balances(balances) {}

    InitPriority Priority() const override { return InitPriority::PostInit; }
    // This is the live list, not a copy: each new answer clears and refills it. Whoever needs an
    // achievement for longer should copy its shared pointer.
    const std::vector<UserAchievementPointer>& GetUserAchievements() const override { return achievements; }

protected:
    void InitializeSelf() override;
    void DeInitializeSelf() override { DropAchievements(); }
    void RefreshAll() override;

private:
    void DropAchievements();
    void ReceiveUserAchievements(const std::vector<UserAchievementData>& answer);
    // Needs an achievement whose Template is set, and may call Evaluate before it returns.
    void Count(const UserAchievementPointer& achievement, float progress);
    void Evaluate(VOUserAchievement& achievement);
    void ReceiveEvaluation(const EvaluateUserAchievementResponse& answer);
    void Celebrate(const VOUserAchievement& achievement, const EvaluateUserAchievementResponse& answer);

    AchievementService* service;
    ITaskFactory* tasks;
    IUserLevelProvider* levels;
    IBalanceProvider* balances;
    // Has to be filled before achievements, whose Template pointers are looked up here.
    std::vector<AchievementPointer> templates;
    std::vector<UserAchievementPointer> achievements;
};

}  // namespace Verantis::Pavilo
