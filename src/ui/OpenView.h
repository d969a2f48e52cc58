#pragma once

#include <string>

#include "core/Namespace.h"

namespace Verantis::Core {

class IMessageBus;

// Opens a window, a popup or any other layout by its name, for whoever wants to look at it: in the running game, with
// the player's data. A window may get words: "ShopWindow library". A popup gets what its ExampleData say. Throws when
// there is nothing so named.
void OpenView(IMessageBus& bus, const std::string& nameAndWords, bool fadeIn = true);

}  // namespace Verantis::Core
