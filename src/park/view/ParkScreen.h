#pragma once

#include "engine/scene/Component.h"

namespace Verantis::Core {
class IMessageBus;
}

namespace Verantis::Pavilo {

class ParkInputComponent;
class ParkView;

// Keeps the park on the screen that the player is in, and takes the loading screen away when it stands there.
class ParkScreen : public Engine::Component {
public:
    void OnCreated() override;

private:
    void ShowCurrent();
    Engine::Task RevealWhenDrawn();

    Core::IMessageBus* bus = nullptr;
    Engine::Ref<ParkView> view;
    Engine::Ref<ParkInputComponent> camera;
};

}  // namespace Verantis::Pavilo
