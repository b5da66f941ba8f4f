/*
 * Checks that converting a number drops its fraction and holds it at the nearest limit of the
 * target type.
 */
#include "rq_core/util/Truncate.h"

#include <gtest/gtest.h>

#include <climits>
#include <cmath>

TEST(Truncate, NumbersBeyondTheRangeBecomeItsLimits)
{
    EXPECT_EQ(qel::truncateTo<int>(-2.9), -2);
    EXPECT_EQ(qel::truncateTo<int>(3e9f), INT_MAX);
    // NaN lies near no limit and becomes 0.
    EXPECT_EQ(qel::truncateTo<int>(NAN), 0);
    EXPECT_EQ(qel::truncateTo<int>(1LL - INT_MAX), 1 - INT_MAX);
    EXPECT_EQ(qel::truncateTo<int>(1LL + INT_MAX), INT_MAX);
    EXPECT_EQ(qel::truncateTo<int>(-1LL + INT_MIN), INT_MIN);
    // A plain cast would typically give -1 here.
    EXPECT_EQ(qel::truncateTo<int>(~0u), INT_MAX);
    EXPECT_EQ(qel::truncateTo<unsigned int>(-1LL), 0u);
}
