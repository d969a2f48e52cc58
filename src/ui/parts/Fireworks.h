#pragma once

#include "core/Namespace.h"
#include "engine/base/Math.h"

namespace Engine {
class SceneObject;
}

namespace Verantis::Core {

// Stars that fly apart.
struct StarBurst {
    Vector3 Place;  // From the middle of what carries it.
    Color Tint{1, 0.93F, 0.52F, 1};
    float Delay = 0;
    int Count = 10;
};
void BurstStars(SceneObject& host, const StarBurst& burst);

// Rockets of all colours, in turn on all sides, and a fanfare.
void LaunchFireworks(SceneObject& host);
void EndFireworks(SceneObject& host);  // Before their time: somebody else takes the place.

}  // namespace Verantis::Core
