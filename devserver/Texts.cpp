#include "devserver/Texts.h"

#include "devserver/Players.h"
#include "devserver/World.h"

namespace DevServer {

Texts TextsFor(World& world, int64_t player) { return ReadTexts(world.GetFolders().Texts, LanguageOf(world, player)); }

}  // namespace DevServer
