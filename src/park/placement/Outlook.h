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
bool IsTall(const GameEntity& entity);     // Bushes and fences hide nothing.
bool IsBin(const GameEntity& entity);
bool StandsAlone(const GameEntity& entity);                 // As trees and lamps do: others make beds and hedges.
bool IsHidden(const Instance& park, const CellSet& cells);  // By something tall in front of it.
double DistanceInView(Cell one, Cell other);                // On the screen. Those side by side there are 2 apart.

// How well something new would stand at a place of the park: in view, beside a path, with air around it, and with room
// for enclosures to grow.
class Outlook {
public:
    Outlook(const Instance& park, const GameEntity& subject);

    bool IsHidden(const CellSet& cells) const;  // By something tall in front of it.
    bool HidesSights(const CellSet& cells) const;
    bool HasRoomToGrow(const CellSet& enclosure) const { return !RoomToGrow(enclosure).empty(); }
    // How many cells farther away a place may be that has none of its flaws.
    float Detour(const CellSet& cells) const;

private:
    void FindWaysOn();
    int SpaceBeside(const GameEntity& other) const;  // That it wants, in cells.
    void KeepAwayFrom(const Rectangle2D& thing, int distance);
    void KeepFree(const std::vector<Cell>& missingPath);
    float DetourForPath(const CellSet& cells) const;
    std::vector<Cell> RoomToGrow(const CellSet& enclosure) const;  // The free places for one more piece.
    bool IsSight(const GameEntity& entity) const;
    bool IsBesidePath(const CellSet& cells) const;
    bool IsBehindAnimals(const CellSet& cells) const;
    bool IsNearHomes(const CellSet& cells) const;
    int MissingSpace(const CellSet& cells) const;

    const Instance& park;
    const GameEntity& subject;
    const bool grows;
    const bool needsPath;
    const bool isStall;
    const bool isAtPaths;
    const bool isTall;
    const bool standsAlone;
    Array2D<int> missingSpace;  // So many cells too near to something.
    const PathPlan paths;
    CellSet tall;
    CellSet homes;
    CellSet sights;       // What nothing tall should hide.
    CellSet roomOfHomes;  // To grow by one more piece.
    CellSet lastRoom;     // Of homes that have little of it.
    CellSet waysOn;       // Where paths may go on, or are missing yet.
};

}  // namespace Verantis::Pavilo
