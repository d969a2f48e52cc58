#pragma once

#include <cstdint>

#include "engine/data/TextFiles.h"

namespace DevServer {

using Engine::ReadTexts;
using Engine::Texts;

class World;

Texts TextsFor(World& world, int64_t player);  // In the player's language.

}  // namespace DevServer
