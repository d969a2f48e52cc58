#pragma once

#include <string>

namespace Verantis::Pavilo {

// Whether the advisor or a goal beside the park asks for it now: "animalsinenclosure:lion:".
bool IsAskedFor(const std::string& beginningOfTask);

}  // namespace Verantis::Pavilo
