#pragma once

#include "park/model/IEntityManager.h"
#include "park/model/ParkRecords.h"

namespace Verantis::Pavilo {

class IGameEntityFactory;

constexpr int WallRow = 93;         // Along the street. The park goes on behind it.
constexpr int HighestEntrance = 6;  // So many expansions bring a new gate.

// What stands at the edge of every park and belongs to nobody: the entrance, the screen beside it, the wall along the
// street and the fence on its other side. It follows the park's size and how often it was expanded.
// In the player's own, the entrance earns money in that record.
IEntityManager::Entities CreateParkScenery(IGameEntityFactory& factory, VOPark& park, bool isOwn);

}  // namespace Verantis::Pavilo
