#include "park/placement/PathPlan.h"

#include <algorithm>

#include "core/ServiceLocator.h"
#include "park/model/IInstanceManager.h"
#include "park/model/SpatialModule.h"

namespace Verantis::Pavilo {

PathPlan::PathPlan(const Instance& park, std::function<bool(const GameEntity&)> isIgnored)
    : park(park),
      isIgnored(std::move(isIgnored)),
      numbers(park.Park->ParkData().Area()),
      cameFrom(park.Park->ParkData().Area()) {
    PathNetwork& paths = *park.PathNetwork;
    const std::optional<Cell> gate = paths.GetNearestCell(PathNetwork::Gate);
    for (const Cell cell : CellSet(numbers.Area())) {
        if (gate && paths.Leads(*gate, cell)) Reach(OnPathGrid(cell), 1, cell);
    }
    while (!reached.empty()) {
        const Cell piece = reached.front();
        reached.pop_front();
        for (const Cell way : Directions) {
            const Cell next = piece + way * PathSize;
            if (numbers.Get(next) != 0 || !IsFree(next) || !Joins(piece, next)) continue;
            Reach(next, numbers.Get(piece) + (IsLaid(next) ? 0 : 1), piece);
        }
    }
}

void PathPlan::Reach(Cell piece, int number, Cell from) {
    if (!numbers.Area().Contains(piece) || numbers.Get(piece) != 0) return;
    numbers.Set(piece, number);
    cameFrom.Set(piece, from);
    IsLaid(piece) ? reached.push_front(piece) : reached.push_back(piece);  // The nearest first.
}

// Squares don't keep to the raster: of the piece where one ends, some cells may be lawn.
bool PathPlan::Joins(Cell piece, Cell next) const {
    return numbers.Get(piece) > 1 || std::ranges::any_of(PieceOfPath(next).BorderingCells(), [this](Cell cell) {
               return park.PathNetwork->LeadsToGate(cell);
           });
}

bool PathPlan::IsLaid(Cell piece) const { return park.Paths->IsBlocked(piece); }

bool PathPlan::IsFree(Cell piece) const {
    return std::ranges::all_of(PieceOfPath(piece), [this](Cell cell) {
        return cell.Y <= LastPathRow && numbers.Area().Contains(cell) &&
               std::ranges::all_of(park.EntityManager->GetNonGroundEntitiesAt(cell, true),
                                   [this](const GameEntityPointer& entity) { return isIgnored && isIgnored(*entity); });
    });
}

// Also behind a strip of one cell, where no piece fits.
static bool Touches(const CellSet& object, const std::function<bool(Cell)>& isPath) {
    return std::ranges::any_of(object.BorderingCells(), [&](Cell border) {
        return isPath(border) || isPath(border + object.DirectionTo(border).value_or(Cell()));
    });
}

bool TouchesPath(const GameEntity& entity, const CellSet& except) {
    const auto& paths = Service<IInstanceManager>()->Own().PathNetwork;
    return paths && Touches(entity.Spatial->OccupiedCells(),
                            [&](Cell cell) { return !except.Contains(cell) && paths->LeadsToGate(cell); });
}

// It leaves a strip where the object doesn't keep to the raster.
std::optional<Cell> PathPlan::NearestBeside(const CellSet& object) const {
    std::optional<Cell> nearest;
    for (const Cell border : object.BorderingCells()) {
        const bool fits = !object.Intersects(PieceOfPath(border));
        const Cell piece = OnPathGrid(fits ? border : border + object.DirectionTo(border).value_or(Cell()));
        const int number = numbers.Get(piece);
        if (number > 0 && (!nearest || number < numbers.Get(*nearest))) nearest = piece;
    }
    return nearest;
}

std::optional<int> PathPlan::PiecesTo(const CellSet& object) const {
    if (Touches(object, [this](Cell cell) { return numbers.Get(OnPathGrid(cell)) == 1; })) return 0;
    const std::optional<Cell> last = NearestBeside(object);
    if (!last) return {};
    return numbers.Get(*last) - 1;
}

bool PathPlan::IsNearPath(const CellSet& object) const {
    constexpr int Strip = 1;
    return PiecesTo(object).value_or(Strip + 1) <= Strip;
}

// Straight on if that is as short: nobody likes a path with many corners.
Cell PathPlan::PieceBefore(Cell piece, Cell step) const {
    const Cell ahead = piece + step;
    const bool isOnWay = !IsLaid(piece) && ahead != piece && numbers.Area().Contains(ahead) &&
                         numbers.Get(ahead) == numbers.Get(piece) - 1 && Joins(ahead, piece);
    return isOnWay ? ahead : cameFrom.Get(piece);
}

std::vector<Cell> PathPlan::WayTo(const CellSet& object) const {
    std::vector<Cell> way;
    if (PiecesTo(object) == 0) return way;
    Cell step;
    for (auto piece = NearestBeside(object); piece && numbers.Get(*piece) > 1;) {
        if (!IsLaid(*piece)) way.push_back(*piece);
        const Cell before = PieceBefore(*piece, step);
        step = before - *piece;
        piece = before;
    }
    std::ranges::reverse(way);
    return way;
}

}  // namespace Verantis::Pavilo
