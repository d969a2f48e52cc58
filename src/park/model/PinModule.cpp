/*
 * Keeps the list of pins that an object shows and publishes a message when one joins or leaves it,
 * so that listeners can follow the list. A click goes to the handlers among the owner's modules,
 * and the pin is hidden afterwards.
 */
#include "park/model/PinModule.h"

#include <algorithm>

#include "engine/base/Contains.h"
#include "park/model/SpatialModule.h"

namespace Verantis::Pavilo {

void PinModule::ShowPin(const std::string& type) {
    if (Contains(visiblePins, type)) return;
    visiblePins.push_back(type);
    messageBus->Publish(ShowPinMessage(this, type, this));
}

void PinModule::HidePin(const std::string& type, const EffectConfig& effect) {
    const auto pin = std::ranges::find(visiblePins, type);
    if (pin == visiblePins.end()) return;
    // The caller's type may be a reference into this very list, so the message uses a text taken
    // out before the erase.
    const std::string hidden = std::move(*pin);
    visiblePins.erase(pin);
    messageBus->Publish(HidePinMessage(this, hidden, this, effect));
}

void PinModule::PinClicked(const std::string& type) {
    const Ref<PinModule> self(this);  // An action may remove the object.
    // Likewise its pins, of which the type may be one.
    const std::string clicked = type;  // NOLINT(performance-unnecessary-copy-initialization)
    if (Owner) {
        for (const Ref<IPinActionHandler> handler : Owner->GetModules<IPinActionHandler>()) {
            if (handler) handler->CommitPinAction(clicked);
        }
    }
    if (self) HidePin(clicked);
}

std::optional<Cell> PinModule::GetPinCell() const {
    if (!Owner || !Owner->Spatial) return {};
    return Owner->Spatial->Anchor();
}

void PinModule::OnOwnerDisposed() {
    // The list is emptied before the first message: whoever asks for the visible pins meanwhile
    // finds none.
    for (const std::string& type : std::exchange(visiblePins, {})) {
        messageBus->Publish(HidePinMessage(this, type, this, {}));
    }
}

}  // namespace Verantis::Pavilo
