#pragma once

#include <string>

namespace Verantis::Core {

class ShowPopupMessage;

// Challenges, contests, bargains and the question for a rating speak up by themselves, but only one of them a day:
// whoever asks first. The others wait. True counts as told.
bool MayAnnounce(int daysOfSilence = 1);

// What each player of the device is told only once: the setting keeps the name of the last one.
bool WasAnnounced(const std::string& setting, const std::string& name);
std::string LastAnnounced(const std::string& setting);
void RememberAnnounced(const std::string& setting, const std::string& name);
bool IsFirstTime(const std::string& setting, const std::string& name);  // True counts as told.
// Likewise, but these news count as told when the player has closed them: whoever leaves before their turn hears of
// them the next time. Ask as often as you like: they wait only once.
void TellOnce(const std::string& setting, const std::string& name, const ShowPopupMessage& news);

// Only one a day, and each only once.
bool MayAnnounceOnce(const std::string& setting, const std::string& name, int daysOfSilence = 1);

}  // namespace Verantis::Core
