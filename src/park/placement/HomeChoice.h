#pragma once

#include <vector>

#include "park/model/Cell.h"
#include "park/model/GameEntity.h"

namespace Verantis::Pavilo {

class EnclosureContainerModule;

// Which home is best for an animal, or for what serves animals. The one in question stands in the park already.

std::vector<EnclosureContainerModule*> EnclosuresAround(const GameEntity& thing);
std::vector<GameEntityPointer> HomesAround(const GameEntity& thing);  // Also houses, whether they suit it or not.
std::vector<GameEntityPointer> HomesFor(const GameEntity& newcomer);  // The best first.
bool LivesWithItsKind(const GameEntity& newcomer, const GameEntity& home);
bool IsLargeHerd(const GameEntity& newcomer, const GameEntity& home);  // Of its kind: the next one may begin another.
// What serves a whole enclosure is wasted on a single animal, and hay on hunters.
bool IsWasted(const GameEntity& thing, const GameEntity& home);

// Where animals breed whom it would help, as a shelter does: the nearest. It is of no use elsewhere. Null: nobody needs
// it.
GameEntity* HomeOfPair(GameEntity& thing);
// Full or not, but rather one that lacks nothing but room, and could grow. Null: there is none.
GameEntity* HomeOfRightKind(GameEntity& thing);
bool LacksOnlyRoom(const GameEntity& home, GameEntity& thing);  // Whoever finds no place there.
bool CanGrow(const GameEntity& home, const GameEntity& newcomer);
bool HasHomeFor(GameEntity& newcomer);  // With room for an animal.
Cell MiddleOf(const GameEntity& home);  // One of its own cells, whatever its shape.

}  // namespace Verantis::Pavilo
