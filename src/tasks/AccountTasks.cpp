// Tasks about the player's level and money.
#include "backend/Balance.h"
#include "backend/ILevel.h"
#include "core/ServiceManager.h"
#include "tasks/TaskTriggers.h"

namespace Verantis::Pavilo {

namespace {

class AccountTasks : public Object, public ITaskHandler {
public:
    AccountTasks(ITaskFactory* tasks, IUserLevelProvider* levels, IBalanceProvider* balances)
        : levels(levels), balances(balances) {
        tasks->RegisterTaskHandler(this);
    }

    // What is reached already counts at once.
    TaskPointer CreateTask(const TaskText& text, float, float) override {
        // With "level:5", a player at level 7 gets a task that starts with progress 1 of 1; one at
        // level 4 starts at 0 and waits for the trigger.
        if (text.Type() == "level") {
            const int level = text.NumberAt(1);
            return Make(levels->Level().Level >= level, TaskTriggers::LevelReached(level));
        }
        if (text.Type() != "money") return nullptr;
        const int coins = text.NumberAt(1);
        return Make(balances->GetBalance().Default >= coins, TaskTriggers::MoneyReached(coins));
    }

private:
    // The level or the sum is a condition, not a target: the task has a single step, done or open.
    // CreateTask ignores the start values it receives, since what the player has now decides the
    // progress.
    static TaskPointer Make(bool reached, TaskTriggerPointer trigger) {
        auto task = std::make_shared<GameTask>(1.0F, 0.0F, reached ? 1.0F : 0.0F);
        task->AddTrigger(std::move(trigger));
        return task;
    }

    IUserLevelProvider* levels;
    IBalanceProvider* balances;
};

}  // namespace

static const Offer<AccountTasks> offerAccountTasks;

}  // namespace Verantis::Pavilo
