#pragma once

#include "ui/ViewModelBehavior.h"

namespace Verantis::Core {

// Something has just come or gone: for a moment it takes no taps, which were meant for what was there before.
struct ShieldTapsMessage : MessageBase {
    double Seconds = 0.4;  // A tap is so long on its way.
};

class TapShield : public ViewModelBehavior {
public:
    void Bind(Bindings& bind) override { bind("Shield", shield); }
    void OnFrame(float gameSeconds) override;

protected:
    void OnAwake() override;

private:
    Ref<SceneObject> shield;
    double seconds = 0;  // That are left.
    double lastFrame = 0;
};

}  // namespace Verantis::Core
