#include "ui/popups/TapShield.h"

#include "engine/app/Application.h"

namespace Verantis::Core {

static const Views<TapShield> knownTapShield;

void TapShield::OnAwake() {
    bus->Subscribe<ShieldTapsMessage>(this, [this](const ShieldTapsMessage& message) {
        until = RealTime() + message.Seconds;
        shield->SetActive(true);
    });
}

void TapShield::OnFrame(float) {
    if (shield->Active() && RealTime() >= until) shield->SetActive(false);
}

}  // namespace Verantis::Core
