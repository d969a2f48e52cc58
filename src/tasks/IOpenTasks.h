#pragma once

#include <string>

namespace Verantis::Pavilo {

// What the advisor and the goals beside the park ask for now.
class IOpenTasks {
public:
    virtual ~IOpenTasks() = default;
    virtual bool AskFor(const std::string& beginning) const = 0;  // "animalsinenclosure:lion:"
};

}  // namespace Verantis::Pavilo
