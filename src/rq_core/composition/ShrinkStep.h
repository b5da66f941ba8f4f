#pragma once

#include <algorithm>
#include <cassert>

namespace qel {

// How content that is too large for its room is made smaller: step by step, since it may be arranged differently after each.

constexpr int MAX_SHRINK_PASSES = 10;
/// Content that would have to shrink to more than this part of its size is left as it is.
constexpr float NEARLY_FITS = 0.99f;

/// What the scale is multiplied with when the content would fit at this ratio. It is between 0.1 and 0.95, so that each step makes a
/// difference, but not too much of one.
constexpr float shrinkStep(float ratio)
{
    assert(ratio <= NEARLY_FITS);
    return ratio > 0.95f ? 0.95f : std::max(ratio, 0.1f);
}

// Boxes beside texts shrink by steps of a tenth of what they prefer, down to one tenth.

constexpr int LEAST_PERCENT = 10;

constexpr long long percentOf(long long size, int percent)
{
    return size * percent / 100;
}

/// The size in which the boxes in a glyph have room when they have shrunk to this part: `least` at LEAST_PERCENT.
constexpr long long shrunkTo(int percent, long long least, long long preferred)
{
    constexpr int RANGE = 100 - LEAST_PERCENT;
    return least + ((preferred - least) * (percent - LEAST_PERCENT) + RANGE / 2) / RANGE;
}

}
