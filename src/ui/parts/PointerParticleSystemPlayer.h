#pragma once

#include "core/Namespace.h"
#include "engine/draw/Particles.h"
#include "engine/widgets/View.h"

namespace Verantis::Core {

// Plays an effect whenever a control is tapped: <Button view="PointerParticleSystemPlayer" click="PlayParticleSystem"/>
class PointerParticleSystemPlayer : public View {
public:
    Ref<ParticleSystem> ParticleSystemToPlay;
    void PlayParticleSystem();
    void Bind(Bindings& bind) override;
};

}  // namespace Verantis::Core
