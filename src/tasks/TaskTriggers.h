#pragma once

#include <functional>
#include <string>

#include "cards/CardType.h"
#include "park/model/ObjectKinds.h"
#include "tasks/Task.h"

namespace Verantis::Pavilo {

class GameEntity;
class VOCard;

// What tasks wait for.
namespace TaskTriggers {

// An object was built that passes the test, or moved: that may change counts of the park. Where only new ones count,
// the back end must have given experience for it. The card may be null.
using BuiltTest = std::function<bool(const GameEntity& entity, const VOCard* card)>;
TaskTriggerPointer Built(BuiltTest test, bool atXpGainOnly = false);
TaskTriggerPointer BuildingFinished(BuildingType type);

TaskTriggerPointer StatisticChanged(const std::string& statistic);
TaskTriggerPointer StatAction(const std::string& action);  // Something was done to an animal: "breed".
TaskTriggerPointer MoneyReached(int64_t coins);
TaskTriggerPointer LevelReached(int level);

}  // namespace TaskTriggers

}  // namespace Verantis::Pavilo
