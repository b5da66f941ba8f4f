#pragma once

#include <algorithm>
#include <cassert>

namespace qel {

// How content that is too large for its room is made smaller: step by step, since it may be arranged differently after each.

constexpr int MAX_SHRINK_PASSES = 10;
/// Of the size that content has. What needs more than this is left as it is.
constexpr float NEARLY_FITS = 0.99f;

/// What the scale is multiplied with when the content would fit at this ratio: enough to make a difference, and never too much at once.
constexpr float shrinkStep(float ratio)
{
    assert(ratio <= NEARLY_FITS);
    return ratio > 0.95f ? 0.95f : std::max(ratio, 0.1f);
}

}
