#pragma once

#include "core/Namespace.h"
#include "engine/scene/Component.h"

namespace Verantis::Core {
class IMessageBus;
}

namespace Verantis::Pavilo {

class ParkInputComponent;
class ParkView;
class PinLayer;

// Keeps the park on the screen that the player is in, and takes the loading screen away when it stands there.
class ParkScreen : public Component {
public:
    void OnCreated() override;

private:
    void ShowCurrent();
    void ShowLand();  // As large as it is now. The own park may also grow during a visit.
    Task RevealWhenDrawn();

    IMessageBus* bus = nullptr;
    bool hasStarted = false;
    Ref<ParkView> view;
    Ref<PinLayer> pins;
    Ref<ParkInputComponent> camera;
};

}  // namespace Verantis::Pavilo
