/*
 * Builds the triggers that tell a task when something it waits for has happened. Each public
 * factory takes a fresh trigger from Make, ties one or two kinds of bus message to it with a test,
 * and hands its ownership to the caller. The tests capture their arguments by value, because they
 * run when a message comes, after the factory has returned.
 */
#include "tasks/TaskTriggers.h"

#include "backend/Balance.h"
#include "backend/Statistics.h"
#include "backend/UserMessages.h"
#include "cards/Card.h"
#include "core/ServiceLocator.h"
#include "park/model/EntityMessages.h"
#include "park/model/ModuleOf.h"
#include "park/objects/BuildingDataProvider.h"

namespace Verantis::Pavilo::TaskTriggers {

static TaskTriggerPointer Make() { return std::make_unique<TaskTrigger>(Service<IMessageBus>()); }

TaskTriggerPointer Built(const BuiltTest& test, Placing what) {
    auto trigger = Make();
    trigger->On<GameEntityBuiltMessage>([test, what](const GameEntityBuiltMessage& message) {
        // A message without XpGained fails only for WithExperience; New and NewOrMoved let it
        // pass.
        const bool counts = message.XpGained || what != Placing::WithExperience;
        return counts && message.Entity && test(*message.Entity, message.Card.get());
    });
    if (what != Placing::NewOrMoved) return trigger;
    trigger->On<GameEntityMovedMessage>([test](const GameEntityMovedMessage& message) {
        return message.Entity && test(*message.Entity, message.Card.get());
    });
    return trigger;
}

TaskTriggerPointer BuildingFinished(BuildingType type) {
    auto trigger = Make();
    trigger->On<GameEntityFinishedMessage>([type](const GameEntityFinishedMessage& message) {
        // An entity without building data gives null here and doesn't count.
        const auto* building = ModuleOf<BuildingDataProvider>(message.Entity);
        return building && SameKind(building->Type(), type);
    });
    return trigger;
}

TaskTriggerPointer StatisticChanged(const std::string& statistic) {
    auto trigger = Make();
    trigger->On<StatisticChangedMessage>([statistic](const auto& message) { return message.Stat == statistic; });
    // Here no name is compared: the arrival of the statistics passes for whichever one the task
    // waits for.
    trigger->On<StatisticsReceivedMessage>([](const auto&) { return true; });
    return trigger;
}

TaskTriggerPointer StatAction(const std::string& action) {
    auto trigger = Make();
    trigger->On<StatActionChangedMessage>([action](const auto& message) { return message.Action == action; });
    return trigger;
}

TaskTriggerPointer MoneyReached(int64_t coins) {
    auto trigger = Make();
    // A jump past the amount counts: for 500 coins, a new balance of 530 passes.
    trigger->On<BalanceChanged>([coins](const BalanceChanged& message) { return message.NewBalance.Default >= coins; });
    return trigger;
}

// Several levels may be gained at once.
TaskTriggerPointer LevelReached(int level) {
    auto trigger = Make();
    // From level 3 to 6, the triggers for 4, 5 and 6 pass; the one for 3 doesn't, as that level
    // was held before.
    trigger->On<LevelUp>(
        [level](const LevelUp& message) { return message.OldLevel < level && message.NewLevel.Level >= level; });
    return trigger;
}

}  // namespace Verantis::Pavilo::TaskTriggers
