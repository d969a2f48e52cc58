#pragma once

#include <string>

#include "engine/base/Event.h"

namespace Engine {

// Shows a page in the device's browser. Addresses come from outside: only http and https ones are opened, all others
// are refused with a warning. Without a window nothing but the event happens.
void OpenLink(const std::string& address);
Event<const std::string&>& LinkOpened();

}  // namespace Engine
