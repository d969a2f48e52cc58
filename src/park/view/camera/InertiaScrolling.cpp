#include "park/view/camera/InertiaScrolling.h"

#include <algorithm>
#include <utility>

namespace Verantis::Pavilo {

namespace {
constexpr float DecayPerSecond = 3;
constexpr double SecondsOfHistory = 0.25;
}  // namespace

Vector3 InertiaScrolling::Step(bool nowDragging, Vector3 drag, float seconds) {
    now += seconds;
    if (nowDragging && seconds > 0) samples.push_back({now, seconds, drag});
    while (!samples.empty() && samples.front().time < now - SecondsOfHistory) samples.pop_front();
    const bool wasDragging = std::exchange(dragging, nowDragging);
    if (nowDragging) return drag;
    if (wasDragging) {
        velocity = MeanVelocity();
        samples.clear();
    } else {
        velocity = velocity * std::clamp(1 - DecayPerSecond * seconds, 0.0F, 1.0F);
    }
    return velocity * seconds;
}

// Over all the time: on a busy machine the finger's way of a long frame may arrive in the short one after it.
Vector3 InertiaScrolling::MeanVelocity() const {
    constexpr float ShortestDrag = 0.1F;
    Vector3 way;
    float seconds = 0;
    for (const Sample& sample : samples) {
        way += sample.drag;
        seconds += sample.seconds;
    }
    return way * (1 / std::max(seconds, ShortestDrag));
}

}  // namespace Verantis::Pavilo
