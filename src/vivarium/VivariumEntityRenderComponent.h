#pragma once

#include "engine/widgets/Pointer.h"
#include "park/model/GameEntity.h"

namespace Verantis::Pavilo {

// On the widget that shows a tank: what the player taps there opens its menu.
class VivariumEntityRenderComponent : public Component, public IPointerReceiver {
public:
    void OnClick(const PointerState& pointer) override;

private:
    GameEntityPointer FindAt(Vector2 screen) const;  // Null: water, sand or air.
};

}  // namespace Verantis::Pavilo
