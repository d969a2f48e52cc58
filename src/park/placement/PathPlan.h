#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "park/model/Array2D.h"
#include "park/model/CellSet.h"
#include "park/model/GameEntity.h"

namespace Verantis::Pavilo {

struct Instance;

// Paths are two cells wide, and lie on a raster of their own.
constexpr int PathSize = 2;
inline Cell OnPathGrid(Cell cell) { return {cell.X & ~1, cell.Y & ~1}; }
inline CellSet PieceOfPath(Cell cell) { return {OnPathGrid(cell).X, OnPathGrid(cell).Y, PathSize, PathSize}; }

bool TouchesPath(const GameEntity& entity);  // That leads to the gate.
bool IsNearPath(const GameEntity& entity);   // Likewise, or visitors see it across a strip of lawn.
// Nothing stands there but what is ignored.
bool IsFreeForPath(const Instance& park, const CellSet& piece,
                   const std::function<bool(const GameEntity&)>& isIgnored = {});

// Where paths could go on: from those that lead to the gate over free ground, piece by piece. Paths without a way to
// the gate are joined on the way.
class PathPlan {
public:
    // As if some things weren't there.
    explicit PathPlan(const Instance& park, const std::function<bool(const GameEntity&)>& isIgnored = {});

    // Until one touches the object; 0: one does. None: nothing leads there.
    std::optional<int> PiecesTo(const CellSet& object) const;
    std::vector<Cell> WayTo(const CellSet& object) const;  // What is to be laid, in this order.
    // If it stood there: free ones that paths could reach no more, or only by a long way round.
    int PiecesBehind(const CellSet& object) const;

private:
    bool IsLaid(Cell piece) const;
    bool Joins(Cell piece, Cell next) const;
    template <class LeadsOn>
    std::vector<Cell> GoOn(Array2D<int>& way, const std::vector<Cell>& from, const LeadsOn& leadsOn) const;
    const Array2D<int>& Costs() const;
    std::vector<Cell> PiecesBeside(const CellSet& object) const;
    struct Step;
    std::vector<Cell> Missing(const std::vector<Step>& steps, const Step& first) const;

    const Instance& park;
    Array2D<int> numbers;       // Of each piece from the path on, which is 1. 0: nothing leads there.
    std::vector<Cell> reached;  // Those with a number.
    mutable std::optional<Array2D<int>> knownCosts;
};

}  // namespace Verantis::Pavilo
