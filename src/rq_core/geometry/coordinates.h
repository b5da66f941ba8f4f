#pragma once

#include "rq_core/iface/SharedRecords.h"
#include "rq_core/util/Truncate.h"

#include <algorithm>
#include <cstdlib>

// Coordinates may lie anywhere: what is beyond the range of integers ends at its limit.

namespace qel {

inline int moved(int coordinate, long long offset)
{
    return truncateTo<int>(coordinate + offset);
}

inline int distance(int a, int b)
{
    return truncateTo<int>(std::abs(1LL * a - b));
}

inline int middle(int a, int b)
{
    return static_cast<int>((1LL * a + b) / 2);
}

/// With left and top no greater than right and bottom.
inline GDIRECTtag ordered(GDIRECTtag const& rectangle)
{
    auto const [left, right] = std::minmax(rectangle.left, rectangle.right);
    auto const [top, bottom] = std::minmax(rectangle.top, rectangle.bottom);
    return {left, top, right, bottom};
}

}
