#pragma once

#include <cstdint>
#include <string>

#include "engine/data/TextFiles.h"

namespace DevServer {

using Engine::ReadTexts;
using Engine::Texts;

class World;

// In the player's language. A text that doesn't exist is empty.
Texts TextsFor(World& world, int64_t player);
std::string TextFor(World& world, int64_t player, const std::string& key);
std::string NumberText(const Texts& texts, int64_t number);  // As that language writes amounts: "1,250".

}  // namespace DevServer
