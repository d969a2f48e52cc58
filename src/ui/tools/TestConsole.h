#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "core/Namespace.h"

namespace Engine {
class DeveloperGui;
}

namespace Verantis::Core {

// The command line of the debug panel. A feature brings its commands by their first word:
//
//     TestConsole::Commands()["guild"] = [](const TestConsole::Words& words) { … };  // "guild", "accept", "12"
//
// A command that throws, for instance because a word is missing, is shown as a mistake.
class TestConsole {
public:
    using Words = std::vector<std::string>;  // In lower case.
    static std::map<std::string, std::function<void(const Words&)>>& Commands();

    static void Draw(DeveloperGui& gui);
    static bool Run(const std::string& input);  // False: it failed. Unknown commands do nothing.
};

}  // namespace Verantis::Core
