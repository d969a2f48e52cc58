#pragma once

#include "devserver/Json.h"

namespace DevServer {

class World;

// What the museum can show, era by era, as places that players can have. It follows from the eras of the catalogue:
// each has a skeleton whose genes bring its animal back, a smaller fossil, and a surprise.
const JsonList& Exhibits(World& world);

}  // namespace DevServer
