/*
 * Reduces the way from a cell to an entity to a single step, straight or diagonal.
 */
#include "park/life/JobProvider.h"

#include "park/model/SpatialModule.h"

namespace Verantis::Pavilo {

static int Sign(int number) { return (number > 0) - (number < 0); }

Cell DirectionTo(const GameEntity& entity, Cell from) {
    const Vector2 start{static_cast<float>(from.X), static_cast<float>(from.Y)};
    // Without any cell the way is (0, 0). A way of (3, -1) becomes (1, -1).
    const Cell way = entity.Spatial->OccupiedCells().Closest(start).value_or(from) - from;
    return {Sign(way.X), Sign(way.Y)};
}

}  // namespace Verantis::Pavilo
