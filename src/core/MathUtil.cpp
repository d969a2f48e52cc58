/*
 * Rounds numbers for whole amounts and for reading, and converts colours between RGB and HSV.
 */
#include "core/MathUtil.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace Verantis::Core {

int MathUtil::Round(double number) {
    using Whole = std::numeric_limits<int>;
    if (std::isnan(number)) return 0;
    // Clamped before the cast, which is undefined for values outside int. By default halves go to
    // the even neighbour: 2.5 gives 2. NaN would pass through clamp, hence the check before.
    return static_cast<int>(std::clamp(std::nearbyint(number), double{Whole::min()}, double{Whole::max()}));
}

float MathUtil::RoundToRead(float number) { return number < 10 ? std::round(number * 10) / 10 : std::round(number); }

Color MathUtil::ColorFromHSV(float hue, float saturation, float value, float alpha) {
    // Each channel is full for a third of the circle, missing for another, and rises and falls between them.
    const auto channel = [=](float offset) {
        // Hue 120 gives sectors 1 for red, 5 for green and 3 for blue. At full saturation that
        // makes red and blue 0 and leaves green at the full value.
        const float sector = std::fmod(offset + hue / 60, 6.0F);
        return value * (1 - saturation * std::clamp(std::min(sector, 4 - sector), 0.0F, 1.0F));
    };
    return {channel(5), channel(3), channel(1), alpha};
}

MathUtil::HSV MathUtil::ColorToHSV(const Color& color) {
    constexpr float Nothing = 1e-6F;
    const auto [low, high] = std::minmax({color.red, color.green, color.blue});
    const float range = high - low;
    // Black and greys leave here, before anything is divided by the range or by high.
    if (high < Nothing || range < Nothing) return {-1, 0, high};
    float sector = 4 + (color.red - color.green) / range;
    if (color.green == high) sector = 2 + (color.blue - color.red) / range;
    if (color.red == high) sector = (color.green - color.blue) / range;
    // Red 1, green 0 and blue 0.5 give sector -0.5, so -30 degrees, which becomes 330.
    return {sector < 0 ? sector * 60 + 360 : sector * 60, range / high, high};
}

}  // namespace Verantis::Core
