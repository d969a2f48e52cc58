#pragma once

#include "devserver/Calls.h"

namespace DevServer {

// A park has the id of its owner. It is laid out when somebody looks at it for the first time.
const JsonObject& ParkOf(World& world, int64_t owner);

// The player's own park, after all that has happened in it since the last call: animals got hungry, plants dry, shops
// earned money. It goes on in steps of a minute, by the same rules as the client between two calls.
JsonObject& OwnPark(Request& request);

// That of somebody else as it is now. Their own goes on when they look at it. Neighbours keep theirs in order.
JsonObject ForeignPark(World& world, int64_t owner);

// The park itself as clients read it, without what stands in it.
JsonObject ParkRecord(const JsonObject& park, int64_t owner);

// How a park is doing, worked out from what stands in it.
JsonObject ParkSimulation(World& world, const JsonObject& park);
JsonObject VisitorNumbers(World& world, const JsonObject& park);

}  // namespace DevServer
