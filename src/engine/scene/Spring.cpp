/*
 * Covers a fixed share of the remaining way per unit of time, then lands exactly on the target and
 * finishes.
 */
#include "engine/scene/Spring.h"

#include <algorithm>
#include <cmath>

#include "engine/scene/SceneObject.h"

namespace Engine {

void Spring::PullTo(Vector3 localPosition) {
    target = localPosition;
    // A hundredth of the way, at most 1, so short pulls also end precisely.
    nearEnough = std::min((target - Host().LocalPosition()).Length() / 100, 1.0F);
    Begin();
}

void Spring::Step(float seconds) {
    const Vector3 position = Lerp(Host().LocalPosition(), target, 1 - std::exp(-Strength * seconds));
    const bool arrived = (target - position).Length() <= nearEnough;
    Host().SetLocalPosition(arrived ? target : position);
    if (arrived) Finish();
}

}  // namespace Engine
