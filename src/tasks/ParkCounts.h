#pragma once

#include <cstdint>
#include <string>

#include "park/definitions/CardType.h"
#include "park/definitions/ObjectKinds.h"
#include "tasks/Task.h"

namespace Verantis::Pavilo {

class AnimalDataProvider;

// Types of enclosures are bits: one that fits is enough.
inline bool Shares(uint32_t types, int wanted) { return (types & static_cast<uint32_t>(wanted)) != 0; }

// What tasks count in the player's own park. "Kinds" count each card once, however many copies stand there.
namespace ParkCounts {

bool LivesIn(const AnimalDataProvider& animal, int enclosureTypes);

GameTask::Count Animals(int enclosureTypes);  // That could live there.
GameTask::Count Enclosures(int enclosureTypes);
// That live in such an enclosure. Babies are of their parents' kind.
GameTask::Count AnimalKindsIn(int enclosureTypes);
GameTask::Count AnimalKindsOf(CardRarity rarity);
GameTask::Count EnclosureKinds(int enclosureTypes);
GameTask::Count BuildingKinds(BuildingType type);
GameTask::Count DecorationKinds(DecorationType type);
GameTask::Count DecorationKindsOf(int cardCategories);
GameTask::Count AnimalsTogether(const std::string& species);   // The most of them in one enclosure.
GameTask::Count AnimalsEverBuilt(const std::string& species);  // Babies included.

}  // namespace ParkCounts

}  // namespace Verantis::Pavilo
