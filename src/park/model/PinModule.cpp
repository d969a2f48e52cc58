#include "park/model/PinModule.h"

#include <algorithm>

#include "park/model/SpatialModule.h"

namespace Verantis::Pavilo {

void PinModule::ShowPin(const std::string& type) {
    if (std::ranges::count(visiblePins, type) > 0) return;
    visiblePins.push_back(type);
    messageBus->Publish(ShowPinMessage(this, type, this));
}

void PinModule::HidePin(const std::string& type, const EffectConfig& effect) {
    if (std::erase(visiblePins, type) > 0) messageBus->Publish(HidePinMessage(this, type, this, effect));
}

void PinModule::PinClicked(const std::string& type) {
    const Engine::Ref<PinModule> self(this);  // An action may remove the object.
    const std::string clicked = type;         // Likewise its pins.
    if (Owner) {
        for (const Engine::Ref<IPinActionHandler> handler : Owner->GetModules<IPinActionHandler>()) {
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
    for (const std::string& type : std::exchange(visiblePins, {})) {
        messageBus->Publish(HidePinMessage(this, type, this, {}));
    }
}

}  // namespace Verantis::Pavilo
