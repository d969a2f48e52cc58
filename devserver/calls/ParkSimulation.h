#pragma once

#include "devserver/Calls.h"

namespace DevServer {

struct ObjectKind;

// A park has the id of its owner. It is laid out when somebody looks at it for the first time.
const JsonObject& ParkOf(World& world, int64_t owner);

// The player's own park, as the client knows it.
JsonObject& OwnPark(Request& request);
JsonList& OwnRecords(Request& request, const ObjectKind& kind);  // Of what stands in it.
bool HasEnclosure(Request& request, int64_t types);              // Of one of these.

// Lets happen in it what has happened since the last time: animals got hungry, plants dry, shops earned money. Only
// calls whose answer tells the client do so: it goes by the same rules. Answers the simulation by which time has
// passed.
JsonObject PassTime(Request& request);

// Of the till at the entrance: from 0, empty, to 1. A full one takes no more.
double FillingOfTill(World& world, const JsonObject& park);

// That of somebody else as it is now. Their own goes on when they look at it. Neighbours keep theirs in order.
JsonObject ForeignPark(World& world, int64_t owner);

// The park itself as clients read it, without what stands in it.
JsonObject ParkRecord(const JsonObject& park, int64_t owner);

// A finished building of that type stands there: "breeding", "transport", … What it is for can't be done without it.
bool HasBuilding(World& world, int64_t owner, std::string_view type);

// How a park is doing, worked out from what stands in it.
JsonObject ParkSimulation(World& world, const JsonObject& park);
JsonObject VisitorNumbers(World& world, const JsonObject& park);

}  // namespace DevServer
