#pragma once

#include "cards/Card.h"
#include "park/model/GameEntity.h"

namespace Verantis::Pavilo {

class PathPlan;

// When the player has placed all they wanted: tells them that nobody comes there, and offers to lay a path if that can
// be done.
void OfferPath(const GameEntityPointer& unreached);
void OfferNextPath();  // To what else lacks one.

// What visitors want to see or use, and no path comes near.
bool LacksPath(const GameEntity& entity, const PathPlan& paths);
bool LacksPath(const GameEntity& entity);
void GoOnWithPath();                 // What was in its way stands elsewhere now.
GameEntityPointer TakeGoalOfPath();  // Where the player wanted one and had to buy it first. Null: nowhere.

CardPointer OwnedPath();  // The one that reaches farthest; null: there is none.
size_t OwnedPieces();     // Of all of them.

}  // namespace Verantis::Pavilo
