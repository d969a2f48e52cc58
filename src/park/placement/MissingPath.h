#pragma once

#include "cards/Card.h"
#include "park/model/CellSet.h"
#include "park/model/GameEntity.h"

namespace Verantis::Pavilo {

class PathPlan;

// What visitors want to see or use, and no path comes near.
bool LacksPath(const GameEntity& entity);

// All that is known of how one could be laid. It takes a look at the whole park, so it is handed on.
struct WayThere {
    std::vector<Cell> Pieces;         // Empty: there is no room for it.
    GameEntityPointer Obstacle = {};  // The player had better move that aside first.
    CardPointer Path = {};            // The player has enough of it. Null: something is to be moved or bought before.
    bool Exists() const { return !Pieces.empty() || Obstacle; }
};
WayThere FindWay(const GameEntity& goal);

// When the player has placed all they wanted: tells them that nobody comes there, and offers to lay a path if that can
// be done.
void OfferPath(const GameEntityPointer& unreached);
void OfferPath(const GameEntityPointer& unreached, const WayThere& way);
void OfferPathToNextHome(Cell from);  // To the nearest that lacks one.
// Later, if it still lacks one then.
void RemindOfPath(const GameEntityPointer& unreached, double seconds = 180);
void RemindOfLonelyAnimals();  // Whose path the player did without the last time.
// The player asks for it: begins to lay it, or tells what that takes. Whoever is clearing the way goes on with the next
// obstacle without being asked again.
void BeginPath(const GameEntityPointer& unreached, bool isClearing = false);

// The nearest to which one could be laid; null: there is none.
GameEntityPointer FindUnreached(const PathPlan& paths, Cell from, double farthest);
GameEntityPointer FindReachedBy(const CellSet& pieces);  // Without these, no visitor has seen it.

}  // namespace Verantis::Pavilo
