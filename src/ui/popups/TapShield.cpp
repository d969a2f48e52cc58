#include "ui/popups/TapShield.h"

#include <algorithm>
#include <utility>

#include "engine/app/Application.h"

namespace Verantis::Core {

static const Views<TapShield> knownTapShield;

void TapShield::OnAwake() {
    bus->Subscribe<ShieldTapsMessage>(this, [this](const ShieldTapsMessage& message) {
        seconds = message.Seconds;
        lastFrame = RealTime();
        shield->SetActive(true);
    });
}

void TapShield::OnFrame(float) {
    constexpr double LongestFrame = 0.1;  // Nobody sees anything while one takes longer.
    if (!shield->Active()) return;
    seconds -= std::min(RealTime() - std::exchange(lastFrame, RealTime()), LongestFrame);
    if (seconds <= 0) shield->SetActive(false);
}

}  // namespace Verantis::Core
