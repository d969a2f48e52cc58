#pragma once

#include <string>

namespace Verantis::Core {

// Challenges, contests and bargains speak up by themselves, but only one of them a day: whoever asks first. The others
// wait, with a button that leads to them. True counts as told.
bool MayAnnounce(int daysOfSilence = 1);

// Likewise, and each thing only once: the setting keeps the name of the last one.
bool MayAnnounceOnce(const char* setting, const std::string& name, int daysOfSilence = 1);

}  // namespace Verantis::Core
