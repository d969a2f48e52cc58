#pragma once

#include <optional>
#include <vector>

#include "park/model/Array2D.h"
#include "park/model/CellSet.h"
#include "park/model/GameEntity.h"
#include "park/placement/PathPlan.h"

namespace Verantis::Pavilo {

struct Instance;

bool NeedsPath(const GameEntity& entity);  // Visitors or staff come to it.
bool IsTall(const GameEntity& entity);     // Bushes, fences and bins hide nothing.
bool IsStall(const GameEntity& entity);
bool IsBin(const GameEntity& entity);
bool IsMovedEasily(const GameEntity& entity);
bool BringsPaths(const GameEntity& entity);  // As a square does.
// All art has it at the south-west. Trees, lamps and whatever else stands on one cell look alike from all sides.
bool HasFront(const GameEntity& entity);
bool StandsAlone(const GameEntity& entity);  // As trees and lamps do: others make beds and hedges.
bool IsBoundary(const GameEntity& entity);   // Fences and hedges are drawn in a line.
std::vector<GameEntityPointer> ObjectsOn(const Instance& park, const std::vector<Cell>& cells);  // Each once.
bool HoldsOnlyPlants(const Instance& park, const CellSet& cells);                      // On land without paths.
std::vector<GameEntityPointer> WhatHides(const Instance& park, const CellSet& cells);  // Tall, and in front of them.
bool IsHidden(const Instance& park, const CellSet& cells);
double DistanceInView(Cell one, Cell other);  // On the screen. Those side by side there are 2 apart.

// Enclosures grow by pieces of four by four cells, on a raster that begins at their corner.
constexpr int PieceSize = 4;
inline CellSet PieceOfEnclosure(Cell corner) { return {corner.X, corner.Y, PieceSize, PieceSize}; }
std::vector<Cell> PlacesForPiece(const CellSet& enclosure);  // Where one more would join it.
// Those that are free. What the player holds is in nobody's way.
std::vector<Cell> RoomToGrow(const Instance& park, const CellSet& enclosure, const GameEntity* held = nullptr);

// How well something new would stand at a place of the park. What counts, and how much, says one table at the beginning
// of the source file.
class Outlook {
public:
    Outlook(const Instance& park, const GameEntity& subject);

    // How many cells farther away a place may be that has none of its flaws.
    float Detour(const CellSet& cells) const;
    // Likewise, to leave the way open to free ground. That takes longer to find out.
    float DetourToKeepOpen(const CellSet& cells) const;
    bool IsBesidePath(const CellSet& cells) const;
    bool FacesPath(const CellSet& cells) const;  // Mirrored as it is now.

private:
    void Regard(const GameEntity& other);
    void RegardHome(const CellSet& home);
    void KeepOpen(const std::vector<Cell>& way);
    const PathPlan& ClearedPaths() const;  // When all that is moved easily has made way.
    int MissingPieces(const CellSet& cells) const;
    void RegardPaths();
    int SpaceBeside(const GameEntity& other) const;  // That it wants, in cells.
    void KeepAwayFrom(const Rectangle2D& thing, int distance);

    // How much of a flaw a place has; 0: nothing.
    int AmountOf(int flaw, const CellSet& cells) const;
    int Worst(int flaw, const CellSet& cells) const;  // Of its cells.
    void Mark(int flaw, const std::vector<Cell>& cells, int amount = 1);

    const Instance& park;
    const GameEntity& subject;
    const int kind;
    const PathPlan paths;
    mutable std::optional<PathPlan> clearedPaths;
    std::vector<Array2D<int>> amounts;  // Of each flaw that cells have, whatever stands there.
};

}  // namespace Verantis::Pavilo
