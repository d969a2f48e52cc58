#include "core/MathUtil.h"

#include <algorithm>
#include <cmath>

namespace Verantis::Core {

Color MathUtil::ColorFromHSV(float hue, float saturation, float value, float alpha) {
    // Each channel is full for a third of the circle, missing for another, and rises and falls between them.
    const auto channel = [=](float offset) {
        const float sector = std::fmod(offset + hue / 60, 6.0F);
        return value * (1 - saturation * std::clamp(std::min(sector, 4 - sector), 0.0F, 1.0F));
    };
    return {channel(5), channel(3), channel(1), alpha};
}

}  // namespace Verantis::Core
