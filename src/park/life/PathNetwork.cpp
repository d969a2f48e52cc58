/*
 * Keeps the cells that can be walked on in step with the park's entities and finds ways across
 * them. Messages about entities lead to Update or Remove, which change the nodes and then call
 * Tell to drop the cached results and inform listeners. Questions about ways go through Leads,
 * which floods the network from a start and keeps the result for further questions from the same
 * one. The cells around the gate and the busy ones are worked out on demand from such floods.
 */
#include "park/life/PathNetwork.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <iterator>

#include "core/Logger.h"
#include "engine/base/Contains.h"
#include "engine/data/Random.h"
#include "park/definitions/ObjectDefinition.h"
#include "park/model/EntityManager.h"
#include "park/model/EntityMessages.h"
#include "park/model/ParkObjectDataProvider.h"
#include "park/model/SpatialModule.h"
#include "park/placement/PlacementMessages.h"

namespace Verantis::Pavilo {

namespace {

// No position in the list of nodes can be this large, so it marks cells that a flood hasn't met.
constexpr size_t Unreached = SIZE_MAX;

// Where one can go from a cell: along its column and along its row.
std::array<Cell, 2> Lanes(Cell cell) {
    const auto isEven = [](int coordinate) { return coordinate % 2 == 0; };
    // Even columns go up in Y and odd ones down; even rows go down in X and odd ones up. So (0,0)
    // leads to (0,1), that to (1,1), then (1,0), and back to (0,0). Comparing the remainder with 0
    // keeps this right for negative coordinates, where it is -1.
    return {cell + Cell{0, isEven(cell.X) ? 1 : -1}, cell + Cell{isEven(cell.Y) ? -1 : 1, 0}};
}

// A building's paths are closed while it is built or carried about.
bool IsOpen(const GameEntity& entity) {
    const auto* building = entity.GetModule<KindDataProvider<VOBuildingTemplate, VOBuilding>>();
    const bool underConstruction = building && building->Data().UnderConstruction();
    return entity.CurrentState() != GameEntityState::Placing && !underConstruction;
}

CellSet PathsOf(const GameEntity& entity) {
    // Path tiles return here, before IsOpen is asked, so they count in any state.
    if (entity.HasModule<PathModule>()) return entity.Spatial->OccupiedCells();
    const auto* definition = entity.GetModule<GameObjectDefinition>();
    if (!definition || !definition->IncludePaths || !IsOpen(entity)) return {};
    const CellSet cells = definition->IncludePaths->FullPaths();
    // Flipped while still relative to the anchor, then moved to its place. The other way round
    // would mirror the park coordinates.
    return (entity.Spatial->Flipped() ? cells.Flipped() : cells).Translated(entity.Spatial->Anchor());
}

}  // namespace

// --- Which cells belong to it

PathNetwork::PathNetwork(IMessageBus* messageBus, IEntityManager& entityManager)
    : messageBus(messageBus), entityManager(entityManager) {
    const auto update = [this](const auto& message) { Update({message.Entity}); };
    messageBus->Subscribe<EntitiesAddedMessage>(this, [this](const auto& message) { Update(message.Entities); });
    messageBus->Subscribe<EntitiesRemovedMessage>(this, [this](const auto& message) { Remove(message.Entities); });
    messageBus->Subscribe<EntityMovedMessage>(this, update);
    messageBus->Subscribe<EntityFlippedMessage>(this, update);
    messageBus->Subscribe<EntityStateChangedMessage>(this, update);  // Nobody carries it any more, or it is finished.
    messageBus->Subscribe<GameEntityFinishedMessage>(this, update);
    messageBus->Subscribe<PlacementFinishedMessage>(this, [this](const PlacementFinishedMessage& message) {
        // The message names a cell and no entity, so all that stands there is read again. Without
        // "this->" the name would mean the constructor's parameter, which the lambda doesn't
        // capture.
        Update(this->entityManager.GetNonGroundEntitiesAt(message.Cell, true));
    });
}

void PathNetwork::Initialize() { Update(entityManager.GetEntities()); }

void PathNetwork::Update(const IEntityManager::Entities& entities) {
    CellSet changed;
    for (const GameEntityPointer& entity : entities) {
        if (&entity->EntityManager() != &entityManager) continue;  // It stands in another park.
        // The old cells go before the new ones come. When a tile moves from (4,4) and (5,4) to
        // (5,4) and (6,4), the other order would take (5,4) away again.
        changed.Merge(Forget(*entity));
        const CellSet cells = PathsOf(*entity);
        // A building that is carried or being built ends here: forgotten, with no cells added.
        if (cells.Empty()) continue;
        for (const Cell cell : cells) AddNode(cell);
        changed.Merge(cells);
        paths[entity.get()] = cells;
    }
    Tell(changed);
}

void PathNetwork::Remove(const IEntityManager::Entities& entities) {
    CellSet changed;
    for (const GameEntityPointer& entity : entities) {
        changed.Merge(Forget(*entity));
        // The key is an address, which a later entity may get again. It would inherit these
        // visits.
        lastVisited.erase(entity.get());
    }
    Tell(changed);
}

CellSet PathNetwork::Forget(const GameEntity& entity) {
    const auto known = paths.find(&entity);
    if (known == paths.end()) return {};
    CellSet cells = std::move(known->second);
    paths.erase(known);
    for (const Cell cell : cells) RemoveNode(cell);
    return cells;
}

void PathNetwork::Tell(const CellSet& changed) {
    if (changed.Empty()) return;
    // Removing nodes shifts positions, so the flood's results no longer fit. All caches go before
    // the message is sent, because a listener may ask for a way at once.
    lastFloodStart.reset();
    cellsFromGate.Clear();
    busyCells.clear();
    messageBus->Publish(PathNetworkChangedMessage(this, changed));
}

void PathNetwork::AddNode(Cell cell) {
    // The size before the push is the new cell's position. A known cell is left as it is, so none
    // is listed twice.
    if (positions.try_emplace(cell, nodes.size()).second) nodes.push_back(cell);
}

// The last one takes its place.
void PathNetwork::RemoveNode(Cell cell) {
    const auto found = positions.find(cell);
    if (found == positions.end()) return;
    const size_t position = found->second;
    positions.erase(found);
    const Cell last = nodes.back();
    nodes.pop_back();
    // The cell was the last one itself. Going on would enter it in the positions again. Otherwise,
    // removing A from A, B, C leaves C, B, with C now at position 0.
    if (last == cell) return;
    nodes[position] = last;
    positions[last] = position;
}

// --- Ways

std::vector<Cell> PathNetwork::GetNextCells(Cell cell) const {
    std::vector<Cell> next;
    for (const Cell neighbour : Lanes(cell)) {
        if (IsNode(cell) && IsNode(neighbour)) next.push_back(neighbour);
    }
    return next;
}

// One step, in the lane's direction: (0,0) is connected to (0,1), but not the other way round.
bool PathNetwork::IsConnected(Cell from, Cell to) const {
    const std::vector<Cell> next = GetNextCells(from);
    return Contains(next, to);
}

std::vector<Cell> PathNetwork::FindPath(Cell from, Cell to) {
    // Holds even for a cell that is no node.
    if (from == to) return {from};
    if (!IsNode(from)) Logger::Log("unknown pathpos: " + from.ToString());
    if (!Leads(from, to)) return {};
    size_t position = positions.at(to);
    std::vector<Cell> path{to};
    // Leads has just flooded from this start, so following the predecessors surely ends there. The
    // path comes out backwards.
    while (path.back() != from) {
        position = previous[position];
        path.push_back(nodes[position]);
    }
    std::ranges::reverse(path);
    return path;
}

bool PathNetwork::Leads(Cell from, Cell to) {
    if (!IsNode(from) || !IsNode(to)) return false;
    // Only the last start is kept. Asking for many targets from one start is cheap, while changing
    // starts floods anew each time.
    if (lastFloodStart != from) Flood(from);
    return previous[positions.at(to)] != Unreached;
}

void PathNetwork::Flood(Cell from) {
    lastFloodStart = from;
    previous.assign(nodes.size(), Unreached);
    std::vector<size_t> reached{positions.at(from)};
    // The start is its own predecessor, so it counts as reached and isn't entered a second time.
    previous[reached.front()] = reached.front();
    // A breadth-first search: cells are met in order of distance, so the first predecessor lies on
    // a shortest way. The list grows during the loop, hence the index.
    for (size_t next = 0; next < reached.size(); ++next) {
        const size_t here = reached[next];
        for (const Cell cell : Lanes(nodes[here])) {
            const auto neighbour = positions.find(cell);
            if (neighbour == positions.end() || previous[neighbour->second] != Unreached) continue;
            previous[neighbour->second] = here;
            reached.push_back(neighbour->second);
        }
    }
}

// --- Single cells

static int Steps(Cell from, Cell to) { return std::abs(to.X - from.X) + std::abs(to.Y - from.Y); }

static std::optional<Cell> NearestOf(const std::vector<Cell>& cells, Cell from) {
    const auto nearest = std::ranges::min_element(cells, {}, [from](Cell cell) { return Steps(from, cell); });
    // No cells, no nearest. Among equals the first in the list wins.
    if (nearest == cells.end()) return {};
    return *nearest;
}

std::vector<Cell> PathNetwork::CellsFrom(Cell start) {
    std::vector<Cell> reached;
    std::ranges::copy_if(nodes, std::back_inserter(reached), [&](Cell cell) { return Leads(start, cell); });
    return reached;
}

const CellSet& PathNetwork::CellsFromGate() {
    // The gate itself need not be a node, so the flood starts at the node nearest to it. An empty
    // set means not worked out yet.
    if (cellsFromGate.Empty() && !nodes.empty()) cellsFromGate = CellSet(CellsFrom(*NearestOf(nodes, Gate)));
    return cellsFromGate;
}

// Those from the gate, unless others are more than twice as many: the player is laying the path at the gate anew.
const std::vector<Cell>& PathNetwork::BusyCells() {
    if (!busyCells.empty()) return busyCells;
    busyCells = CellsFromGate().Cells();
    std::vector<Cell> others = nodes;
    while (others.size() > 2 * busyCells.size()) {
        // A copy, since erase_if moves the elements while it still compares with it. Each round
        // removes at least the start, so the loop ends.
        const Cell start = others.front();
        const std::vector<Cell> joined = CellsFrom(start);
        std::erase_if(others, [&](Cell cell) { return Leads(start, cell); });
        // With 10 cells at the gate, a piece of 25 takes over, and one of 20 does not.
        if (joined.size() > 2 * busyCells.size()) busyCells = joined;
    }
    return busyCells;
}

// Goes by the flood that starts at the gate: a cell counts when it can be reached from there.
bool PathNetwork::LeadsToGate(Cell cell) { return CellsFromGate().Contains(cell); }

std::optional<Cell> PathNetwork::GetRandomCell() {
    if (nodes.empty()) return {};
    return GameRandom().Pick(BusyCells());
}

std::optional<Cell> PathNetwork::GetNearestCell(Cell from) { return NearestOf(CellsFromGate().Cells(), from); }

bool PathNetwork::IsForgotten(Cell cell) { return !LeadsToGate(cell) && !Contains(BusyCells(), cell); }

bool PathNetwork::IsClear(Cell from, Cell to) const {
    const auto isEnclosure = [](const auto& entity) { return IsOfType(*entity, GameEntityType::Enclosures); };
    const Cell way = to - from;
    // Two samples per cell along the longer side. For a way of (3,1) these are six, at (0,0),
    // (1,0) twice, (2,1) twice and (3,1). From a cell to itself there are none, and it is clear.
    const int steps = 2 * std::max(std::abs(way.X), std::abs(way.Y));
    for (int step = 0; step < steps; ++step) {
        const auto at = [&](int whole) { return static_cast<int>(std::lround(1.0 * whole * step / steps)); };
        const Cell cell = from + Cell{at(way.X), at(way.Y)};
        if (std::ranges::any_of(entityManager.GetNonGroundEntitiesAt(cell, true), isEnclosure)) return false;
    }
    return true;
}

std::optional<Cell> PathNetwork::GetCellAcrossLawn(Cell from) const {
    // Sorts a copy, because the positions refer to the order of the nodes.
    std::vector<Cell> cells = nodes;
    std::ranges::stable_sort(cells, {}, [from](Cell cell) { return Steps(from, cell); });
    const auto found = std::ranges::find_if(cells, [&](Cell cell) { return IsClear(from, cell); });
    if (found == cells.end()) return {};
    return *found;
}

void PathNetwork::VisitCell(Cell visited, const GameEntity& visitor) {
    // One counter serves all visitors, so a higher number is a later visit. It is raised first,
    // which leaves 0 for never.
    if (IsNode(visited)) lastVisited[&visitor][visited] = ++visits;
}

int PathNetwork::LastVisit(Cell cell, const GameEntity& visitor) const {
    const auto known = lastVisited.find(&visitor);
    if (known == lastVisited.end()) return 0;
    const auto visit = known->second.find(cell);
    return visit == known->second.end() ? 0 : visit->second;
}

std::optional<Cell> PathNetwork::GetLeastVisitedCell(std::vector<Cell> cells, const GameEntity& visitor) const {
    std::optional<Cell> best;
    for (; !cells.empty(); cells.pop_back()) {  // In any order, so that equals have the same chance.
        std::swap(GameRandom().Pick(cells), cells.back());
        // Goes by how long ago the last visit was, not by how many there were: of cells with 7, 3
        // and 0, the one with 0 is taken.
        if (!best || LastVisit(cells.back(), visitor) < LastVisit(*best, visitor)) best = cells.back();
    }
    return best;
}

}  // namespace Verantis::Pavilo
