#pragma once

#include "cards/Card.h"
#include "park/model/CellSet.h"
#include "park/model/GameEntity.h"

namespace Verantis::Pavilo {

class PathPlan;

// When the player has placed all they wanted: tells them that nobody comes there, and offers to lay a path if that can
// be done.
void OfferPath(const GameEntityPointer& unreached);
void RemindOfPath(const GameEntityPointer& unreached);  // Later, unless one has been laid meanwhile.
void OfferPathToNextHome(Cell from);                    // To the nearest that lacks one.
void RemindOfLonelyAnimals();                           // Whose path the player did without the last time.
// The player can lay all of the way there at once. Null: something has to be moved or bought before.
CardPointer PathTo(const GameEntity& unreached);
// The player asks for it: begins to lay it, or tells what that takes.
void BeginPath(const GameEntityPointer& unreached);

// What visitors want to see or use, and no path comes near.
bool LacksPath(const GameEntity& entity);
bool IsOutOfReach(const GameEntity& entity);  // Nor could one be laid, even if trees made way for it.
// The nearest to which one could be laid; null: there is none.
GameEntityPointer FindUnreached(const PathPlan& paths, Cell from, double farthest);
GameEntityPointer FindReachedBy(const CellSet& pieces);  // Without these, no visitor has seen it.
// Where the player wants one, while they move aside what stands in its way. Null: nowhere.
GameEntityPointer GoalOfPath();
void ForgetGoalOfPath();

}  // namespace Verantis::Pavilo
