#include "rq_core/util/Math.h"

#include <gtest/gtest.h>

#include <climits>

using qel::Math;

TEST(Math, BringsAnglesIntoRange)
{
    EXPECT_EQ(Math::normalizeAngle(3700, 0), 100);
    EXPECT_EQ(Math::normalizeAngle(-50, 0), 3550);
    EXPECT_EQ(Math::normalizeAngle(3600, 0), 0);
    EXPECT_EQ(Math::normalizeAngle(1900, -1800), -1700);
    EXPECT_EQ(Math::normalizeAngle(INT_MIN, INT_MAX - 3600), INT_MAX - 3600 + 1905);

    EXPECT_FLOAT_EQ(Math::normalizeAngle(7.0f, 0.0f), 7 - Math::TWO_PI);
    EXPECT_FLOAT_EQ(Math::normalizeAngle(-1.0f, 0.0f), Math::TWO_PI - 1);
    EXPECT_EQ(Math::normalizeAngle(Math::TWO_PI, 0.0f), 0);
    // So far out that one turn makes no difference.
    for (float const angle : {1e9f, -1e9f, 3e38f}) {
        float const near = Math::normalizeAngle(angle, -1.0f);
        EXPECT_GE(near, -1) << angle;
        EXPECT_LE(near, Math::TWO_PI - 1) << angle;
        EXPECT_NEAR(std::sin(near), std::sin(std::fmod(double{angle}, double{Math::TWO_PI})), 1e-6) << angle;
    }
    EXPECT_EQ(Math::normalizeAngle(HUGE_VALF, 1.0f), 1);
    EXPECT_EQ(Math::normalizeAngle(0.0f, 1e9f), 1e9f);
}

TEST(Math, CountsBits)
{
    EXPECT_EQ(Math::log2(0), 0);
    EXPECT_EQ(Math::log2(1), 0);
    EXPECT_EQ(Math::log2(2), 1);
    EXPECT_EQ(Math::log2(3), 2);
    EXPECT_EQ(Math::log2(1024), 10);
    EXPECT_EQ(Math::log2(1025), 11);
    EXPECT_EQ(Math::log2(UINT_MAX), 32);
}

TEST(Math, RoundsToStepsAndNiceNumbers)
{
    struct {
        double value;
        double step;
        bool keepExact;
        bool roundZero;
        double up;
        double down;
    } const cases[] = {
        {7, 5, false, false, 10, 5},
        {-7, 5, false, false, -5, -10},
        {10, 5, false, false, 15, 5},
        {10, 5, true, false, 10, 10},
        {5, 5, false, false, 10, 0},
        {0, 5, false, false, 0, 0},
        {0, 5, false, true, 5, -5},
        {0, 5, true, true, 0, 0},
        {0.034, 0, false, false, 0.05, 0.02},
        {100, 0, false, false, 200, 100}, // nothing is below the first number of a decade
        {100, 0, true, false, 100, 100},
        {600, 0, false, false, 1000, 500},
        {1000, 0, true, false, 1000, 1000},
        {-600, 0, false, false, -500, -1000},
        {0, 0, false, true, 0, 0},
    };
    for (auto const& c : cases) {
        EXPECT_DOUBLE_EQ(Math::roundUp(c.value, c.step, c.keepExact, c.roundZero), c.up) << c.value << " by " << c.step;
        EXPECT_DOUBLE_EQ(Math::roundDown(c.value, c.step, c.keepExact, c.roundZero), c.down) << c.value << " by " << c.step;
    }
}

TEST(Math, KeepsThePrecisionOfItsArguments)
{
    EXPECT_EQ(Math::sqrt(2.0f), 1.41421354f);
    EXPECT_EQ(Math::sqrt(2), 1.4142135623730951);
}

TEST(Math, TakesLogarithmsToAnyBase)
{
    EXPECT_DOUBLE_EQ(Math::log(8.0, 2.0), 3);
    EXPECT_FLOAT_EQ(Math::log(81.0f, 3.0f), 4);
}
