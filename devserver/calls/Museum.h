#pragma once

#include "devserver/Json.h"

namespace DevServer {

class World;

// What the museum can show, era by era, as places that players can have. It follows from the eras of the catalogue: the
// first exhibit of each is a fossil with its animal, the second one a surprise.
const JsonList& Exhibits(World& world);

}  // namespace DevServer
