#pragma once

namespace Verantis::Core {

// Challenges, contests and bargains speak up by themselves, but only one of them a day: whoever asks first. The others
// wait, with a button that leads to them. True counts as told.
bool MayAnnounce(int daysOfSilence = 1);

}  // namespace Verantis::Core
