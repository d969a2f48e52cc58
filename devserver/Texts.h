#pragma once

#include <cstdint>
#include <string>

#include "engine/data/TextFiles.h"

namespace DevServer {

using Engine::ReadTexts;
using Engine::Texts;

class World;

Texts TextsFor(World& world, int64_t player);                // In the player's language.
std::string NumberText(const Texts& texts, int64_t number);  // As that language writes amounts: "1,250".

}  // namespace DevServer
