#pragma once

#include <string>

namespace Verantis::Core {

// Challenges, contests, bargains and the question for a rating speak up by themselves, but only one of them a day:
// whoever asks first. The others wait. True counts as told.
bool MayAnnounce(int daysOfSilence = 1);

// What each player of the device is told only once: the setting keeps the name of the last one.
bool WasAnnounced(const std::string& setting, const std::string& name);
std::string LastAnnounced(const std::string& setting);
void RememberAnnounced(const std::string& setting, const std::string& name);
bool IsFirstTime(const std::string& setting, const std::string& name);  // True counts as told.

// Only one a day, and each only once.
bool MayAnnounceOnce(const std::string& setting, const std::string& name, int daysOfSilence = 1);

}  // namespace Verantis::Core
