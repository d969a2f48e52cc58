#pragma once

#include "devserver/Calls.h"

namespace DevServer {

// Of data/mini-tasks.json, however many the player has. Returns it as clients read it.
JsonObject GiveSmallTask(Request& request, int64_t task);

}  // namespace DevServer
