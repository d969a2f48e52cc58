/*
 * Turns wishes for an animation and a direction into calls on the clips of an object, which Clips
 * looks for again until it finds them.
 */
#include "park/view/animation/LegacyAnimator.h"

#include <cmath>
#include <numbers>

#include "core/Logger.h"
#include "engine/scene/SceneObject.h"
#include "engine/widgets/PlayAnimation.h"

namespace Verantis::Pavilo {

PlayAnimation* LegacyAnimator::Clips() {
    if (!clips) clips = Host().GetBelow<PlayAnimation>();
    return clips.Get();
}

void LegacyAnimator::Play(const std::string& animationName, bool /*loop*/, int /*startFrame*/) {
    // The object itself is turned, so "walk_forward" and its like all play as "walk".
    const std::string name = animationName.starts_with("walk_") ? "walk" : animationName;
    if (!Clips() || (clips->Playing() && clips->Animation == name)) return;
    Logger::Log("Playing Legacy animation " + name);
    clips->Animation = name;
    clips->Play();
}

void LegacyAnimator::SetDirection(Vector3 value) {
    direction = value;
    if (!Clips()) return;
    // Zero looks along z; (1, 0, 0) gives 90 degrees.
    const float degrees = std::atan2(value.x, value.z) * 180 / std::numbers::pi_v<float>;
    clips->Host().SetLocalRotation(Quaternion::Euler({0, degrees, 0}));
}

}  // namespace Verantis::Pavilo
