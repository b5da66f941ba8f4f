/*
 * Checks that shrinkStep() keeps a ratio between 0.1 and 0.95: 0.99 gives 0.95, 0.5 stays, and 0
 * gives 0.1.
 */
#include "rq_core/composition/ShrinkStep.h"

#include <gtest/gtest.h>

TEST(ShrinkStep, IsNeitherTooSmallNorTooLarge)
{
    struct {
        float ratio;
        float step;
    } const cases[] = {
        {0.99f, 0.95f},
        {0.96f, 0.95f},
        {0.95f, 0.95f},
        {0.5f, 0.5f},
        {0.05f, 0.1f},
        {0, 0.1f},
    };
    for (auto const& c : cases)
        EXPECT_EQ(qel::shrinkStep(c.ratio), c.step) << c.ratio;
}
