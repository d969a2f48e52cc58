#include "social/friends/FriendTaskPin.h"

#include "park/model/CameraMessages.h"
#include "park/model/SpatialModule.h"

namespace Verantis::Pavilo {

void FriendTaskPin::SetDone(bool value) {
    done = value;
    if (done) {
        if (Owner && task.OnDone) task.OnDone();
        Hide(task.Effect);
    }
    DoneChanged();
}

void FriendTaskPin::PinClicked(const std::string& type) {
    if (type == task.Job && !done) SetDone(true);
}

void FriendTaskPin::Show() {
    if (!visiblePins.empty()) return;
    visiblePins = {task.Job};
    bus->Publish(ShowPinMessage(this, task.Job, this));
}

void FriendTaskPin::Hide(const EffectConfig& effect) {
    if (visiblePins.empty()) return;
    visiblePins.clear();
    bus->Publish(HidePinMessage(this, task.Job, this, effect));
}

std::optional<Cell> FriendTaskPin::GetPinCell() const {
    if (!Owner || !Owner->Spatial) return {};
    return Owner->Spatial->Anchor();
}

void FriendTaskPin::Focus() {
    if (const std::optional<Cell> cell = GetPinCell()) bus->Publish(FocusMessage(this, *cell));
}

}  // namespace Verantis::Pavilo
