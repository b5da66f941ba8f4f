#pragma once

#include "rq_core/iface/SharedRecords.h"

namespace qel {

/// Whether the edge from `left` to `right` passes `p` at a greater y. The x of `p` lies between theirs.
inline bool liesBeyond(GDIPOINTtag const& left, GDIPOINTtag const& right, GDIPOINTtag const& p)
{
    // A distance takes 33 bits, so 64 are too few for a product.
    __extension__ using Product = __int128;
    return Product{1LL * p.y - left.y} * (1LL * right.x - left.x) < Product{1LL * right.y - left.y} * (1LL * p.x - left.x);
}

inline bool liesBeyond(QELDPOINTtag const& left, QELDPOINTtag const& right, GDIPOINTtag const& p)
{
    return (p.y - left.y) * (right.x - left.x) < (right.y - left.y) * (p.x - left.x);
}

/// The even-odd rule for one closed polygon; the first point need not come again at the end. Of the border, the side of the greatest x
/// and that of the smallest y count as inside.
template<typename Point>
bool isPointInPolygon(Point const* points, int count, GDIPOINTtag const& p)
{
    bool isInside = false;
    Point const* const end = points + count;
    for (Point const *previous = end - 1, *current = points; current < end; previous = current++) {
        bool const isCurrentRight = p.x <= current->x;
        if (isCurrentRight == (p.x <= previous->x))
            continue;
        if (isCurrentRight ? liesBeyond(*previous, *current, p) : liesBeyond(*current, *previous, p))
            isInside = !isInside;
    }
    return isInside;
}

}
