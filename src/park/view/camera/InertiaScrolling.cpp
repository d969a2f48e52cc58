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
    if (nowDragging && seconds > 0) samples.push_back({now, drag * (1 / seconds)});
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

Vector3 InertiaScrolling::MeanVelocity() const {
    Vector3 sum;
    for (const Sample& sample : samples) sum += sample.velocity;
    return samples.empty() ? sum : sum * (1 / static_cast<float>(samples.size()));
}

}  // namespace Verantis::Pavilo
