/*
 * Lays a widget over a place, or over the whole area of its own host, that catches taps for a
 * short time. A message starts or prolongs it through Cover; OnFrame counts the time down on the
 * real-time clock and hides the widget at zero.
 */
#include "ui/popups/TapShield.h"

#include <algorithm>
#include <utility>

#include "engine/app/Application.h"
#include "engine/widgets/Input.h"

namespace Verantis::Core {

static const Views<TapShield> knownTapShield;

// Whoever goes on tapping in a row hasn't looked yet.
constexpr double BetweenTaps = 0.4;
constexpr double LongestRow = 2;

void TapShield::OnAwake() { bus->Subscribe<ShieldTapsMessage>(this, &TapShield::Cover); }

void TapShield::Cover(const ShieldTapsMessage& message) {
    if (message.Place && shield->Shown()) return;  // That may be everywhere.
    const Bounds place = message.Place.value_or(Need(Host().Get<Widget>()).WorldBounds());
    const Vector3 size = Host().WorldToLocal(place.High()) - Host().WorldToLocal(place.Low());
    shield->SetSize({size.x, size.y});
    shield->Host().SetLocalPosition(Host().WorldToLocal(place.center));
    // A second message never shortens the time left: with 0.3 left and 0.1 asked for, 0.3 stays.
    seconds = std::max(shield->Shown() ? seconds : 0, message.Seconds);
    longest = seconds + LongestRow;
    lastFrame = RealTime();
    shield->SetShown(true);
}

void TapShield::OnFrame(float) {
    constexpr double LongestFrame = 0.1;  // Nobody sees anything while one takes longer.
    if (!shield->Shown()) return;
    const double frame = std::min(RealTime() - std::exchange(lastFrame, RealTime()), LongestFrame);
    seconds -= frame;
    longest -= frame;
    const PointerState& pointer = Input::Current()->Main();
    const bool goesOn = pointer.PressedNow && pointer.Target.Get() == &shield->Host();
    // A tap on the shield renews the wait to 0.4, but longest keeps falling: one message of 0.4
    // covers for 2.4 at most.
    if (goesOn) seconds = std::max(seconds, std::min(longest, BetweenTaps));
    if (seconds <= 0) shield->SetShown(false);
}

}  // namespace Verantis::Core
