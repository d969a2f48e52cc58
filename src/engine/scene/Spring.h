#pragma once

#include "engine/scene/Motion.h"

namespace Engine {

// Draws its object to a local position, fast at first, then ever slower; at any frame rate alike.
class Spring : public Motion {
public:
    float Strength = 10;  // 10 covers nearly all of the way in half a second.

    void PullTo(Vector3 localPosition);
    Vector3 Target() const { return target; }

protected:
    void Step(float seconds) override;

private:
    Vector3 target;
    float nearEnough = 0;
};

}  // namespace Engine
