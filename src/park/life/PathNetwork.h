#pragma once

#include <optional>
#include <unordered_map>
#include <vector>

#include "core/MessageBus.h"
#include "park/model/CellSet.h"
#include "park/model/IEntityManager.h"

namespace Verantis::Pavilo {

// Marks an entity whose cells can be walked on: the tiles of paths.
class PathModule : public Object {};

// Characters can walk on these cells now, or can't any more.
struct PathNetworkChangedMessage : MessageBase {
    CellSet Cells;
};

// Where the characters of a park can walk: its paths, and those that some buildings bring along. They keep to lanes:
// each column and each row has one direction, and the next one the other, so the cells of a tile form a small loop, and
// two tiles are joined by one lane each way.
class PathNetwork : public Object {
public:
    static constexpr Cell Gate{75, 92};  // Visitors come in there.

    PathNetwork(IMessageBus* messageBus, IEntityManager& entityManager);
    void Initialize();  // With all that stands in a park that nobody hears of. Otherwise it follows by itself.

    bool IsNode(Cell cell) const { return positions.contains(cell); }
    bool IsConnected(Cell from, Cell to) const;
    std::vector<Cell> GetNextCells(Cell cell) const;

    std::vector<Cell> FindPath(Cell from, Cell to);  // With both ends. Empty: there is none.
    bool Leads(Cell from, Cell to);

    bool LeadsToGate(Cell cell);
    std::optional<Cell> GetNearestCell(Cell from);  // That leads to the gate.
    std::optional<Cell> GetRandomCell();            // Where people are.
    bool IsForgotten(Cell cell);                    // A piece that nothing joins to where people are.
    // For somebody who has no path under their feet: the nearest to which they get without walking through animals.
    std::optional<Cell> GetCellAcrossLawn(Cell from) const;

    // Each character remembers where it was, and prefers to see something new.
    void VisitCell(Cell visited, const GameEntity& visitor);
    bool WasVisited(Cell cell, const GameEntity& visitor) const { return LastVisit(cell, visitor) > 0; }
    void ForgetVisits(const GameEntity& visitor) { lastVisited.erase(&visitor); }
    std::optional<Cell> GetLeastVisitedCell(std::vector<Cell> cells, const GameEntity& visitor) const;

private:
    void Update(const IEntityManager::Entities& entities);
    void Remove(const IEntityManager::Entities& entities);
    CellSet Forget(const GameEntity& entity);  // Gives the cells that it covered.
    void Tell(const CellSet& changed);
    void AddNode(Cell cell);
    void RemoveNode(Cell cell);
    void Flood(Cell from);
    std::vector<Cell> CellsFrom(Cell start);
    const CellSet& CellsFromGate();
    const std::vector<Cell>& BusyCells();
    bool IsClear(Cell from, Cell to) const;  // No enclosure lies in between.
    int LastVisit(Cell cell, const GameEntity& visitor) const;

    IMessageBus* messageBus;
    IEntityManager& entityManager;
    std::vector<Cell> nodes;
    std::unordered_map<Cell, size_t> positions;            // In the list of nodes.
    std::unordered_map<const GameEntity*, CellSet> paths;  // That each entity has brought.

    std::optional<Cell> lastFloodStart;  // Several paths from one cell take one search.
    std::vector<size_t> previous;        // By their positions, towards that start.
    CellSet cellsFromGate;               // Until the paths change.
    std::vector<Cell> busyCells;         // Likewise.

    int visits = 0;
    std::unordered_map<const GameEntity*, std::unordered_map<Cell, int>> lastVisited;  // Numbers of visits.
};

}  // namespace Verantis::Pavilo
