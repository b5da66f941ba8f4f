/*
 * Rounds numbers and brings angles into the turn that begins at a base. Rounding goes to multiples
 * of a step or, with step 0, to 1, 2 or 5 times a power of ten. roundUp() and roundDown() handle
 * negative values through each other, with the sign turned.
 */
#include "rq_core/util/Math.h"

#include <algorithm>
#include <bit>

namespace qel {

namespace {

/// A positive number as `mantissa` (from 1 to below 10) times a power of ten.
struct Decimal {
    // Must stay declared before mantissa, which is computed from it: 300 gives 100 and 3.
    double power;
    double mantissa;

    explicit Decimal(double value)
        : power(std::pow(10.0, std::floor(std::log10(value))))
        , mantissa(value / power)
    {
    }
};

}

// Rounds up: 8 gives 3 and 9 gives 4. Both 0 and 1 give 0.
int Math::log2(unsigned int value)
{
    return value > 1 ? static_cast<int>(std::bit_width(value - 1)) : 0;
}

float Math::normalizeAngle(float angle, float base)
{
    if (std::fabs(angle) > FAR_ANGLE || std::fabs(base) > FAR_ANGLE) {
        // The angle is made small first: rounding would lose the base beside a huge one.
        double const rest = std::fmod(std::fmod(static_cast<double>(angle), TWO_PI) - base, TWO_PI);
        // An infinite angle or base ends here; the loops below would never finish with an infinite
        // angle.
        if (!std::isfinite(rest))
            return base;
        // fmod() keeps the sign of the angle, so a negative rest needs one more turn.
        return static_cast<float>(rest < 0 ? base + (rest + TWO_PI) : base + rest);
    }
    if (angle < base) {
        while (angle < base)
            angle += TWO_PI;
        return angle;
    }
    while (angle >= base + TWO_PI)
        angle -= TWO_PI;
    return angle;
}

int Math::normalizeAngle(int angle, int base)
{
    constexpr int TURN = 3600;
    // In long long, as the difference may not fit an int. Angle -100 with base 0 leaves -100 and
    // becomes 3500.
    long long const rest = (static_cast<long long>(angle) - base) % TURN;
    return static_cast<int>(base + (rest < 0 ? rest + TURN : rest));
}

double Math::roundUp(double value, double step, bool keepExact, bool roundZero)
{
    if (value == 0 && (!roundZero || step == 0))
        return 0;
    if (value < 0)
        return -roundDown(-value, step, keepExact, roundZero);
    if (step != 0) {
        double const steps = std::ceil(value / step);
        // Without keepExact a multiple moves on: 10 with step 5 becomes 15, otherwise it stays 10.
        bool const moveOn = steps * step == value && !keepExact;
        return (moveOn ? steps + 1 : steps) * step;
    }
    // The value is positive here, as the logarithm needs. 30 has mantissa 3 and becomes 50; 70
    // passes all three factors and becomes 100.
    Decimal const decimal(value);
    for (double const factor : {1.0, 2.0, 5.0}) {
        if (factor > decimal.mantissa || (factor == decimal.mantissa && keepExact))
            return decimal.power * factor;
    }
    return decimal.power * 10;
}

double Math::roundDown(double value, double step, bool keepExact, bool roundZero)
{
    if (value == 0 && (!roundZero || step == 0))
        return 0;
    if (value < 0)
        return -roundUp(-value, step, keepExact, roundZero);
    if (step != 0) {
        double const steps = std::floor(value / step);
        bool const moveOn = steps * step == value && !keepExact;
        double const result = (moveOn ? steps - 1 : steps) * step;
        // From 0 the result may be -step, so the limit holds for positive values only.
        return value > 0 ? std::max(result, 0.0) : result;
    }
    Decimal const decimal(value);
    for (double const factor : {10.0, 5.0, 2.0}) {
        if (factor < decimal.mantissa || (factor == decimal.mantissa && keepExact))
            return decimal.power * factor;
    }
    return decimal.power;
}

}
