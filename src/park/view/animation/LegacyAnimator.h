#pragma once

#include "engine/scene/Component.h"
#include "park/view/animation/IAnimator.h"

namespace Engine {
class PlayAnimation;
}

namespace Verantis::Pavilo {

// For characters that move by the animations of their object instead of pictures: they turn towards their way.
class LegacyAnimator : public Component, public IAnimator {
public:
    bool IsPlaying(const std::string& /*animationName*/) const override { return false; }  // Nobody waits for it.
    void Play(const std::string& animationName, bool loop, int startFrame) override;
    Vector3 Direction() const override { return direction; }
    void SetDirection(Vector3 value) override;

private:
    PlayAnimation* Clips();  // On its object or below; null when there are none.

    Ref<PlayAnimation> clips;
    Vector3 direction{0, 0, 1};
};

}  // namespace Verantis::Pavilo
