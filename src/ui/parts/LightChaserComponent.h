#pragma once

#include "core/Namespace.h"
#include "engine/draw/Particles.h"
#include "engine/widgets/View.h"

namespace Verantis::Core {

// Lets a control sparkle every few seconds, while no window or popup covers it:
//
//     <MenuButton view="LightChaserComponent" repeatTime="5" …/>
class LightChaserComponent : public View {
public:
    bool IsActive = true;
    float RepeatTime = 5;               // Seconds.
    void SetStartDelay(float seconds);  // So that several beside each other take turns.
    static bool IsCovered();            // What lies in the park's interface, by a window or popup.

    void Bind(Bindings& bind) override;
    void OnStarted() override;
    void OnFrame(float gameSeconds) override;

private:
    float startDelay = 0;
    double next = 0;  // On the real-time clock.
    Ref<ParticleSystem> particles;
};

}  // namespace Verantis::Core
