/*
 * Declares how other code gives a player a booster of bronze, silver or gold quality.
 */
#pragma once

#include "devserver/Json.h"

namespace DevServer {

enum class BoosterQuality { Bronze = 1, Silver = 2, Gold = 3 };
void AddBooster(JsonObject& player, BoosterQuality quality);

}  // namespace DevServer
