#pragma once

#include <string>

#include "engine/base/Event.h"

namespace Engine {

// Shows a page in the device's browser or store. Addresses come from outside: only http, https and market ones are
// opened, all others are refused with a warning. Without a window nothing but the event happens.
void OpenLink(const std::string& address);
Event<const std::string&>& LinkOpened();
Event<const std::string&>& LinkFailed();  // The player sees no page.

void LookForBrowser();  // Asks the desktop, in the background.
bool& HasBrowser();     // True until it has said no.

}  // namespace Engine
