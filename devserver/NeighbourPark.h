#pragma once

#include "devserver/Json.h"

namespace DevServer {

class World;

// A neighbour's park. It follows from who they are, and grows with their level: data/neighbour-parks.json has the plans
// that it is laid out by, and the landscapes that fill them.
JsonObject NeighbourPark(World& world, const JsonObject& neighbour, int64_t level);

}  // namespace DevServer
