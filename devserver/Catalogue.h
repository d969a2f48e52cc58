#pragma once

#include <cstdint>

#include "devserver/Json.h"

namespace DevServer {

class World;

const JsonList& Cards(World& world);  // As clients read them.
const JsonObject* FindCard(World& world, int64_t id);

}  // namespace DevServer
