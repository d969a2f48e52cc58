/*
 * Keeps one friend job and its pin in step: a matching tap marks the job done, runs its callback,
 * hides the pin and tells the listeners. VisiblePins doubles as the flag that stops a second show
 * or hide message.
 */
#include "social/friends/FriendTaskPin.h"

#include "park/model/CameraMessages.h"
#include "park/model/SpatialModule.h"

namespace Verantis::Pavilo {

// Done is set before the callback, so whoever asks from there sees it. Calling this again with
// true runs the callback again; PinClicked checks for that first.
void FriendTaskPin::SetDone(bool value) {
    done = value;
    if (done) {
        if (Owner && onDone) onDone();
        Hide(effect);
    }
    DoneChanged();
}

void FriendTaskPin::PinClicked(const std::string& type) {
    if (type == job && !done) SetDone(true);
}

void FriendTaskPin::Show() {
    if (!visiblePins.empty()) return;
    visiblePins = {job};
    bus->Publish(ShowPinMessage(this, job, this));
}

void FriendTaskPin::Hide(const EffectConfig& with) {
    if (visiblePins.empty()) return;
    visiblePins.clear();
    bus->Publish(HidePinMessage(this, job, this, with));
}

std::optional<Cell> FriendTaskPin::GetPinCell() const {
    if (!Owner || !Owner->Spatial) return {};
    return Owner->Spatial->Anchor();
}

void FriendTaskPin::Focus() {
    if (const std::optional<Cell> cell = GetPinCell()) bus->Publish(FocusMessage(this, *cell));
}

}  // namespace Verantis::Pavilo
