#pragma once

#include <string>

#include "devserver/Calls.h"

namespace DevServer {

// The breeding station ("building_breeding") and the museum ("building_museum"), which every player has. They grow with
// what is done in them.
JsonObject& StaticBuilding(Request& request, const std::string& type);
void GrantBuildingExperience(Request& request, const std::string& type, int64_t experience);
JsonObject StaticBuildingAnswer(const JsonObject& building);  // As clients read it.

}  // namespace DevServer
