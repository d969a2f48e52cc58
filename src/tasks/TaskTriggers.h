#pragma once

#include <functional>
#include <string>

#include "park/definitions/ObjectKinds.h"
#include "tasks/Task.h"

namespace Verantis::Pavilo {

class GameEntity;
class VOCard;

// What tasks wait for.
namespace TaskTriggers {

// An object that passes the test stands in the park. Moving one may change counts of the park, but it is no new one;
// and for most tasks a new one only counts when the back end has given experience for it. The card may be null.
using BuiltTest = std::function<bool(const GameEntity& entity, const VOCard* card)>;
enum class Placing { NewOrMoved, New, WithExperience };
TaskTriggerPointer Built(const BuiltTest& test, Placing what);
TaskTriggerPointer BuildingFinished(BuildingType type);

TaskTriggerPointer StatisticChanged(const std::string& statistic);
TaskTriggerPointer StatAction(const std::string& action);  // Something was done to an animal: "breed".
TaskTriggerPointer MoneyReached(int64_t coins);
TaskTriggerPointer LevelReached(int level);

}  // namespace TaskTriggers

}  // namespace Verantis::Pavilo
