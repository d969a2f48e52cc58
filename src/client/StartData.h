#pragma once

#include "core/Namespace.h"
#include "engine/data/Json.h"

namespace Verantis::Core {

// After the login one answer brings what the managers would ask for one by one. Each part primes the call that usually
// fetches it, in a fixed order: the level information brings the managers to life, and they hear what comes after it.
// Each is on its own: what one leads to keeps nobody from the others.
void DistributeStartData(const Json& startData);

}  // namespace Verantis::Core
