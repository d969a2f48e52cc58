#pragma once

#include <deque>

#include "core/Namespace.h"
#include "engine/base/Math.h"

namespace Verantis::Pavilo {

// Lets the camera coast after a drag, with the speed that the finger had at last.
class InertiaScrolling {
public:
    // Once per frame: what the finger has moved, and how long the frame was. Gives how far to go now.
    Vector3 Step(bool nowDragging, Vector3 drag, float seconds);
    void Reset() { velocity = {}; }

private:
    struct Sample {
        double time;
        float seconds;
        Vector3 drag;
    };
    Vector3 MeanVelocity() const;

    std::deque<Sample> samples;
    Vector3 velocity;
    double now = 0;
    bool dragging = false;
};

}  // namespace Verantis::Pavilo
