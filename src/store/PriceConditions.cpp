/*
 * Tells whether a condition holds: a building's level is compared with Amount, a missing level
 * fails, and other types pass.
 */
#include "store/PriceConditions.h"

#include "core/ServiceLocator.h"

namespace Verantis::Pavilo {

bool PriceCondition::IsMet() const {
    if (Type != PriceConditionType::StaticBuildingLevel) return true;
    const Service<IStaticBuildings> buildings;
    const std::optional<int> level = buildings ? buildings->GetLevel(Value) : std::nullopt;
    return level && *level >= Amount;
}

}  // namespace Verantis::Pavilo
