/*
 * Holds where a thing stands in each type of tank, and keeps its cell equal to the tank's anchor,
 * committing an update only if it had to move.
 */
#include "vivarium/VivariumEnclosureObjectDataProvider.h"

#include "park/model/SpatialModule.h"

namespace Verantis::Pavilo {

void VivariumEnclosureObjectDataProvider::SetGameObjectDefinition(const GameObjectDefinition& definition) {
    positions = definition.GetComponent("base")->Positions;
}

void VivariumEnclosureObjectDataProvider::CheckPlacementPosition() {
    const GameEntity* tank = EnclosureEntity();
    if (!tank || !tank->Spatial || Owner->Spatial->Anchor() == tank->Spatial->Anchor()) return;
    Owner->Spatial->MoveTo(tank->Spatial->Anchor());
    CommitUpdate();
}

}  // namespace Verantis::Pavilo
