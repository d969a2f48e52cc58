#include "park/placement/PathPlan.h"

#include <algorithm>
#include <deque>
#include <queue>
#include <ranges>

#include "core/ServiceLocator.h"
#include "park/model/IInstanceManager.h"
#include "park/model/SpatialModule.h"
#include "park/placement/Outlook.h"

namespace Verantis::Pavilo {

PathPlan::PathPlan(const Instance& park, const std::function<bool(const GameEntity&)>& isIgnored)
    : park(park), numbers(park.Park->ParkData().Area()) {
    PathNetwork& paths = *park.PathNetwork;
    const std::optional<Cell> gate = paths.GetNearestCell(PathNetwork::Gate);
    for (const Cell cell : CellSet(numbers.Area())) {
        if (gate && paths.Leads(*gate, cell)) numbers.Set(OnPathGrid(cell), 1);
    }
    GoOn(numbers, [&](Cell piece, Cell next) {
        return IsFreeForPath(park, PieceOfPath(next), isIgnored) && Joins(piece, next);
    });
}

// From the pieces with the number 1, the nearest first.
template <class LeadsOn>
void PathPlan::GoOn(Array2D<int>& way, const LeadsOn& leadsOn) const {
    std::deque<Cell> reached;
    for (const Cell cell : CellSet(way.Area())) {
        if (way.Get(cell) == 1) reached.push_back(cell);
    }
    while (!reached.empty()) {
        const Cell piece = reached.front();
        reached.pop_front();
        for (const Cell direction : Directions) {
            const Cell next = piece + direction * PathSize;
            if (way.Get(next) != 0 || !leadsOn(piece, next)) continue;
            way.Set(next, way.Get(piece) + (IsLaid(next) ? 0 : 1));
            IsLaid(next) ? reached.push_front(next) : reached.push_back(next);
        }
    }
}

// Squares don't keep to the raster: of the piece where one ends, some cells may be lawn.
bool PathPlan::Joins(Cell piece, Cell next) const {
    return numbers.Get(piece) > 1 || std::ranges::any_of(PieceOfPath(next).BorderingCells(), [this](Cell cell) {
               return park.PathNetwork->LeadsToGate(cell);
           });
}

bool PathPlan::IsLaid(Cell piece) const { return park.Paths->IsBlocked(piece); }

bool IsFreeForPath(const Instance& park, const CellSet& piece,
                   const std::function<bool(const GameEntity&)>& isIgnored) {
    constexpr int EntranceRow = 92;  // From there on it keeps its own ground.
    const Rectangle2D bounds = piece.Bounds();
    return bounds.Y2() <= EntranceRow && park.Park->ParkData().Area().Contains(bounds) &&
           std::ranges::all_of(ObjectsOn(park, piece.Cells()),
                               [&](const GameEntityPointer& entity) { return isIgnored && isIgnored(*entity); });
}

static Cell Beyond(const CellSet& object, Cell border) { return border + object.DirectionTo(border).value_or(Cell()); }

// Also behind a strip of one cell, where no piece fits.
static bool Touches(const CellSet& object, const std::function<bool(Cell)>& isPath) {
    return std::ranges::any_of(object.BorderingCells(),
                               [&](Cell border) { return isPath(border) || isPath(Beyond(object, border)); });
}

bool TouchesPath(const GameEntity& entity) {
    const auto& paths = Service<IInstanceManager>()->Own().PathNetwork;
    return paths && Touches(entity.Spatial->OccupiedCells(), [&paths](Cell cell) { return paths->LeadsToGate(cell); });
}

// It leaves a strip where the object doesn't keep to the raster.
std::vector<Cell> PathPlan::PiecesBeside(const CellSet& object) const {
    std::vector<Cell> pieces;
    for (const Cell border : object.BorderingCells()) {
        const bool fits = !object.Intersects(PieceOfPath(border));
        const Cell piece = OnPathGrid(fits ? border : Beyond(object, border));
        if (numbers.Get(piece) > 0) pieces.push_back(piece);
    }
    return pieces;
}

std::optional<int> PathPlan::PiecesTo(const CellSet& object) const {
    if (Touches(object, [this](Cell cell) { return numbers.Get(OnPathGrid(cell)) == 1; })) return 0;
    const std::vector<Cell> last = PiecesBeside(object);
    if (last.empty()) return {};
    return std::ranges::min(last | std::views::transform([this](Cell piece) { return numbers.Get(piece); })) - 1;
}

bool PathPlan::IsNearPath(const CellSet& object) const {
    constexpr int Strip = 1;
    return PiecesTo(object).value_or(Strip + 1) <= Strip;
}

int PathPlan::PiecesBehind(const CellSet& object) const {
    constexpr int WayRound = 4;
    constexpr int Taken = -1;
    Array2D<int> now(numbers.Area());
    for (const Cell cell : CellSet(numbers.Area())) {
        if (numbers.Get(cell) == 1) now.Set(cell, 1);
    }
    for (const Cell cell : object) now.Set(OnPathGrid(cell), Taken);
    GoOn(now, [this](Cell /*piece*/, Cell next) { return numbers.Get(next) != 0; });
    return static_cast<int>(std::ranges::count_if(CellSet(numbers.Area()), [&](Cell cell) {
        const bool isNear = now.Get(cell) != 0 && now.Get(cell) <= numbers.Get(cell) + WayRound;
        return numbers.Get(cell) != 0 && !isNear;
    }));
}

struct PathPlan::Step {
    int Cost = 0;
    Cell Piece;
    std::optional<size_t> Way = {};   // Of Directions.
    std::optional<size_t> Next = {};  // Towards the object.
};

std::vector<Cell> PathPlan::Missing(const std::vector<Step>& steps, const Step& first) const {
    std::vector<Cell> pieces;
    for (auto next = first.Next; next; next = steps[*next].Next) {
        if (!IsLaid(steps[*next].Piece)) pieces.push_back(steps[*next].Piece);
    }
    return pieces;
}

// Without it a home could grow no more.
static CellSet LastRoomOfHomes(const Instance& park) {
    CellSet room;
    for (const GameEntityPointer& home : park.EntityManager->GetEntitiesOfType(GameEntityType::Enclosures)) {
        const std::vector<Cell> places = RoomToGrow(park, home->Spatial->OccupiedCells());
        if (places.size() == 1) room.Merge(PieceOfEnclosure(places.front()));
    }
    return room;
}

// Looked for from its end. Nobody likes a path with many corners: each counts as much as another piece.
std::vector<Cell> PathPlan::WayTo(const CellSet& object) const {
    constexpr int WayRound = 3;
    const CellSet avoided = LastRoomOfHomes(park);
    const auto costOf = [&](Cell piece) {
        return IsLaid(piece) ? 0 : avoided.Intersects(PieceOfPath(piece)) ? 1 + WayRound : 1;
    };
    std::vector<Step> steps;
    using Entry = std::pair<int, size_t>;  // Cost and number.
    std::priority_queue<Entry, std::vector<Entry>, std::greater<>> open;
    const auto go = [&](const Step& step) {
        open.emplace(step.Cost, steps.size());
        steps.push_back(step);
    };
    if (PiecesTo(object) != 0) {
        for (const Cell piece : PiecesBeside(object)) go({.Cost = costOf(piece), .Piece = piece});
    }
    Array2D<int> seen(numbers.Area());  // A bit for each way of coming there.
    while (!open.empty()) {
        const size_t number = open.top().second;
        open.pop();
        const Step step = steps[number];
        if (numbers.Get(step.Piece) == 1) return Missing(steps, step);
        const int bit = 1 << step.Way.value_or(Directions.size());
        if (seen.Get(step.Piece) & bit) continue;
        seen.Set(step.Piece, seen.Get(step.Piece) | bit);
        for (size_t way = 0; way < Directions.size(); ++way) {
            const Cell piece = step.Piece + Directions[way] * PathSize;
            if (numbers.Get(piece) == 0 || !Joins(piece, step.Piece)) continue;
            const int cost = costOf(piece) + (step.Way.value_or(way) == way ? 0 : 1);
            go({step.Cost + cost, piece, way, number});
        }
    }
    return {};
}

}  // namespace Verantis::Pavilo
