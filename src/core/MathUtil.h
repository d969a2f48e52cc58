#pragma once

#include <stdexcept>

#include "core/Namespace.h"
#include "engine/base/Math.h"

namespace Verantis::Core {

class MathUtil {
public:
    // From 0 to the modulus, also for negative numbers: -1 and 5 give 4.
    static int PositiveModulo(int number, int modulus) {
        if (modulus <= 0) throw std::invalid_argument("the modulus must be positive");
        const int remainder = number % modulus;
        return remainder < 0 ? remainder + modulus : remainder;
    }

    // The nearest whole number, or the outermost one: amounts and times come from outside.
    static int Round(double number);
    // To tenths, or to a whole number from 10 on: nobody compares tenths then.
    static float RoundToRead(float number);

    // Hue in degrees, saturation and value from 0 to 1.
    static Color ColorFromHSV(float hue, float saturation, float value, float alpha = 1);
    struct HSV {
        float Hue, Saturation, Value;  // Grey has no hue: -1.
    };
    static HSV ColorToHSV(const Color& color);
};

}  // namespace Verantis::Core
