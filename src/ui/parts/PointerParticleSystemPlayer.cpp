/*
 * Offers PlayParticleSystem to the layout under its own name; a call starts the effect in
 * ParticleSystemToPlay, or does nothing while none is set.
 */
#include "ui/parts/PointerParticleSystemPlayer.h"

#include "engine/layout/Bindings.h"
#include "engine/layout/Views.h"

namespace Verantis::Core {

static const Views<PointerParticleSystemPlayer> knownPointerParticleSystemPlayer;

void PointerParticleSystemPlayer::Bind(Bindings& bind) {
    bind("PlayParticleSystem", &PointerParticleSystemPlayer::PlayParticleSystem);
}

void PointerParticleSystemPlayer::PlayParticleSystem() {
    if (ParticleSystemToPlay) ParticleSystemToPlay->Play();
}

}  // namespace Verantis::Core
