#pragma once

#include "devserver/Calls.h"

namespace DevServer {

// Gives the player the advisor's tasks of a level, as clients read them after a new level.
JsonList HandOutStoryTasks(Request& request, int64_t level);
bool DoesAdvisorAskFor(Request& request, const std::string& task);  // At present.

}  // namespace DevServer
