#pragma once

#include <cmath>

namespace qel {

/// Mathematics in single and double precision. Angles are radians, or tenths of a degree where they are integers.
class Math {
public:
    // Single precision in all computations: callers compare angles with these very values.
    static constexpr float PI = 3.1415927f;
    static constexpr float HALF_PI = 1.5707964f;
    static constexpr float TWO_PI = 6.2831855f;
    /// Up to here angles are moved by one turn after the other. That would take long further out, and never end from 1.3e8 on.
    static constexpr float FAR_ANGLE = 1000 * TWO_PI;

    static auto cos(auto x) { return std::cos(x); }
    static auto sin(auto x) { return std::sin(x); }
    static auto tan(auto x) { return std::tan(x); }
    static auto acos(auto x) { return std::acos(x); }
    static auto asin(auto x) { return std::asin(x); }
    static auto atan(auto x) { return std::atan(x); }
    static float atan2(float y, float x) { return std::atan2(y, x); }
    static double atan2(double y, double x) { return std::atan2(y, x); }
    static auto ceil(auto x) { return std::ceil(x); }
    static auto floor(auto x) { return std::floor(x); }
    static auto sqrt(auto x) { return std::sqrt(x); }
    static auto log(auto x) { return std::log(x); }
    static auto log10(auto x) { return std::log10(x); }
    static float log(float x, float base) { return std::log(x) / std::log(base); }
    static double log(double x, double base) { return std::log(x) / std::log(base); }
    static float pow(float x, float exponent) { return std::pow(x, exponent); }
    static double pow(double x, double exponent) { return std::pow(x, exponent); }

    /// The logarithm, rounded up: 3 for 5 to 8. 0 for 0.
    static int log2(unsigned int value);

    /// The angle, moved by whole turns until it is `base` or less than a turn above it.
    static float normalizeAngle(float angle, float base);
    static int normalizeAngle(int angle, int base);

    /// The next multiple of `step` above `value`, or with a `step` of 0 the next of 1, 2 and 5 times a power of ten.
    /// A `value` that is such a number stays with `keepExact` and else moves on; 0 stays unless `roundZero` is set. For the axis of a chart
    /// roundUp(734, 0, true, false) gives 1000. No `double` is exactly 0.1, so with such a `step` a multiple may move in spite of
    /// `keepExact`: count in tenths, and divide at the end.
    static double roundUp(double value, double step, bool keepExact, bool roundZero);
    /// As roundUp(), but downwards. A value above 0 never becomes negative, and with a `step` of 0 a power of ten always stays.
    static double roundDown(double value, double step, bool keepExact, bool roundZero);
};

}
