/*
 * Numbers the pieces of the raster by how many must be laid until a path from the gate gets there,
 * and tells from these numbers how far an object is from a path, what it would cut off and which
 * way should lead to it. The constructor spreads out from the pieces that lead to the gate, and
 * the questions asked later rely on the numbers it left, so a plan has to be made anew once paths
 * or objects change. WayTo searches backwards from the object over the numbered pieces, with costs
 * of its own that also count corners.
 */
#include "park/placement/PathPlan.h"

#include <algorithm>
#include <deque>
#include <iterator>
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
    std::vector<Cell> laid;
    for (const Cell cell : CellSet(numbers.Area())) {
        // Up to four cells give the same piece; GoOn drops the repeats. If no gate cell is found,
        // the list stays empty and nothing is reached.
        if (gate && paths.Leads(*gate, cell)) laid.push_back(OnPathGrid(cell));
    }
    // Joins reads the numbers while GoOn is still filling them. That works because a piece has its
    // number before it leaves the queue.
    reached = GoOn(numbers, laid, [&](Cell piece, Cell next) {
        return IsFreeForPath(park, PieceOfPath(next), isIgnored) && Joins(piece, next);
    });
}

// From those pieces, the nearest first. Gives all that it reaches.
template <class LeadsOn>
std::vector<Cell> PathPlan::GoOn(Array2D<int>& way, const std::vector<Cell>& from, const LeadsOn& leadsOn) const {
    std::deque<Cell> open;
    for (const Cell piece : from) {
        if (way.Get(piece) != 0) continue;
        way.Set(piece, 1);
        open.push_back(piece);
    }
    std::vector<Cell> all;
    while (!open.empty()) {
        const Cell piece = open.front();
        open.pop_front();
        all.push_back(piece);
        for (const Cell direction : Directions) {
            const Cell next = piece + direction * PathSize;
            if (way.Get(next) != 0 || !leadsOn(piece, next)) continue;
            // A laid piece adds nothing and goes to the front, a free one adds 1 and goes to the
            // back. So the queue stays in order, and the first number a piece gets is its lowest.
            // Next to the path, which is 1, lawn gets 2 and the lawn after it 3; an old path
            // joined there is 3 as well, and the lawn behind that 4.
            way.Set(next, way.Get(piece) + (IsLaid(next) ? 0 : 1));
            IsLaid(next) ? open.push_front(next) : open.push_back(next);
        }
    }
    return all;
}

// Squares don't keep to the raster: of the piece where one ends, some cells may be lawn.
static bool ContinuesPath(const Instance& park, Cell piece) {
    return std::ranges::any_of(PieceOfPath(piece).BorderingCells(),
                               [&park](Cell cell) { return park.PathNetwork->LeadsToGate(cell); });
}

// Above 1 the whole piece will be path, so any neighbour joins it. At 1 the next piece itself must
// border a cell that leads to the gate.
bool PathPlan::Joins(Cell piece, Cell next) const { return numbers.Get(piece) > 1 || ContinuesPath(park, next); }

bool PathPlan::IsLaid(Cell piece) const { return park.Paths->IsBlocked(piece); }

bool IsFreeForPath(const Instance& park, const CellSet& piece,
                   const std::function<bool(const GameEntity&)>& isIgnored) {
    constexpr int EntranceRow = 92;  // From there on it keeps its own ground.
    const Rectangle2D bounds = piece.Bounds();
    // Without a function to ask, any object there makes the piece unfit.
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
    PathNetwork& paths = *Service<IInstanceManager>()->Own().PathNetwork;
    return Touches(entity.Spatial->OccupiedCells(), [&paths](Cell cell) { return paths.LeadsToGate(cell); });
}

// It leaves a strip where the object doesn't keep to the raster.
static Cell PieceBeside(const CellSet& object, Cell border) {
    // An object on X 4 to 6 has a border cell at 7, whose piece begins at 6 and would overlap it;
    // one cell on, the piece at 8 fits and 7 stays a strip.
    const bool fits = !object.Intersects(PieceOfPath(border));
    return OnPathGrid(fits ? border : Beyond(object, border));
}

// Visitors look across flowers and benches.
bool IsNearPath(const GameEntity& entity) {
    const auto isLow = [](const GameEntity& other) {
        return IsOfType(other, GameEntityType::Decorations) && !IsTall(other);
    };
    const Instance& park = Service<IInstanceManager>()->Own();
    const CellSet& object = entity.Spatial->OccupiedCells();
    return TouchesPath(entity) || std::ranges::any_of(object.BorderingCells(), [&](Cell border) {
               const Cell piece = PieceBeside(object, border);
               return ContinuesPath(park, piece) && IsFreeForPath(park, PieceOfPath(piece), isLow);
           });
}

std::vector<Cell> PathPlan::PiecesBeside(const CellSet& object) const {
    std::vector<Cell> pieces;
    for (const Cell border : object.BorderingCells()) {
        const Cell piece = PieceBeside(object, border);
        // Neighbouring border cells often give the same piece twice, which changes neither the
        // minimum in PiecesTo nor the search in WayTo.
        if (numbers.Get(piece) > 0) pieces.push_back(piece);
    }
    return pieces;
}

std::optional<int> PathPlan::PiecesTo(const CellSet& object) const {
    if (Touches(object, [this](Cell cell) { return numbers.Get(OnPathGrid(cell)) == 1; })) return 0;
    const std::vector<Cell> last = PiecesBeside(object);
    if (last.empty()) return {};
    // The path itself is 1: if the lowest number beside the object is 3, two pieces are missing.
    return std::ranges::min(last | std::views::transform([this](Cell piece) { return numbers.Get(piece); })) - 1;
}

int PathPlan::PiecesBehind(const CellSet& object) const {
    constexpr int WayRound = 4;
    constexpr int Taken = -1;
    const auto isReached = [this](Cell cell) { return numbers.Get(OnPathGrid(cell)) != 0; };
    if (std::ranges::none_of(object, isReached)) return 0;  // It is in no path's way.
    Array2D<int> now(numbers.Area());
    // Not 0, so GoOn takes these pieces for visited and goes round them. Being negative, they
    // aren't counted below either.
    for (const Cell cell : object) now.Set(OnPathGrid(cell), Taken);
    std::vector<Cell> laid;
    std::ranges::copy_if(reached, std::back_inserter(laid), [this](Cell piece) { return numbers.Get(piece) == 1; });
    GoOn(now, laid, [this](Cell /*piece*/, Cell next) { return numbers.Get(next) != 0; });
    // Cut off, or more than four pieces farther than before: a piece numbered 3 counts from 8 on,
    // not at 7.
    return static_cast<int>(std::ranges::count_if(
        reached, [&](Cell piece) { return now.Get(piece) == 0 || now.Get(piece) > numbers.Get(piece) + WayRound; }));
}

// Steps refer to each other by their index in the vector, which stays valid when it grows.
struct PathPlan::Step {
    int Cost = 0;
    Cell Piece;
    std::optional<size_t> Way = {};   // Of Directions.
    std::optional<size_t> Next = {};  // Towards the object.
};

std::vector<Cell> PathPlan::Missing(const std::vector<Step>& steps, const Step& first) const {
    std::vector<Cell> pieces;
    // The search ends at the path, so following Next from there gives the pieces in the order of
    // laying. The first step is left out, as it is path already.
    for (auto next = first.Next; next; next = steps[*next].Next) {
        if (!IsLaid(steps[*next].Piece)) pieces.push_back(steps[*next].Piece);
    }
    return pieces;
}

// Of each piece. Where a home has its last room to grow, a path would be dear.
const Array2D<int>& PathPlan::Costs() const {
    constexpr int WayRound = 3;
    // Worked out once for each plan, at the first call.
    if (knownCosts) return *knownCosts;
    Array2D<int>& costs = knownCosts.emplace(numbers.Area());
    for (const Cell piece : reached) costs.Set(piece, IsLaid(piece) ? 0 : 1);
    for (const GameEntityPointer& home : park.EntityManager->GetEntitiesOfType(GameEntityType::Enclosures)) {
        const std::vector<Cell> places = RoomToGrow(park, home->Spatial->OccupiedCells());
        if (places.size() != 1) continue;
        for (const Cell cell : PieceOfEnclosure(places.front())) {
            // At 4 instead of 1, a way round that costs up to two more is still cheaper.
            if (!IsLaid(OnPathGrid(cell))) costs.Set(OnPathGrid(cell), 1 + WayRound);
        }
    }
    return costs;
}

// Looked for from its end. Nobody likes a path with many corners: each counts as much as another piece.
std::vector<Cell> PathPlan::WayTo(const CellSet& object) const {
    if (PiecesTo(object) == 0) return {};
    const Array2D<int>& costs = Costs();
    std::vector<Step> steps;
    using Entry = std::pair<int, size_t>;  // Cost and number.
    std::priority_queue<Entry, std::vector<Entry>, std::greater<>> open;
    const auto go = [&](const Step& step) {
        open.emplace(step.Cost, steps.size());
        steps.push_back(step);
    };
    for (const Cell piece : PiecesBeside(object)) go({.Cost = costs.Get(piece), .Piece = piece});
    Array2D<int> seen(numbers.Area());  // A bit for each way of coming there.
    while (!open.empty()) {
        const size_t number = open.top().second;
        open.pop();
        // A copy, as go() may move the vector's contents while this step is still in use.
        const Step step = steps[number];
        if (numbers.Get(step.Piece) == 1) return Missing(steps, step);
        // What comes next depends on the direction too, because of the corners, so a piece may be
        // visited once for each. The bit after those of the directions is for the starting pieces,
        // which have none.
        const int bit = 1 << step.Way.value_or(Directions.size());
        if (seen.Get(step.Piece) & bit) continue;
        seen.Set(step.Piece, seen.Get(step.Piece) | bit);
        for (size_t way = 0; way < Directions.size(); ++way) {
            const Cell piece = step.Piece + Directions[way] * PathSize;
            // The search runs backwards: the new piece is nearer to the path, so it comes first in
            // Joins.
            if (numbers.Get(piece) == 0 || !Joins(piece, step.Piece)) continue;
            // Two free pieces and then a bend onto the path cost 1 + 1 + 1 = 3. Leaving a starting
            // piece is no corner, whatever the direction.
            const int cost = costs.Get(piece) + (step.Way.value_or(way) == way ? 0 : 1);
            go({step.Cost + cost, piece, way, number});
        }
    }
    return {};
}

}  // namespace Verantis::Pavilo
