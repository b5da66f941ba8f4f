/*
 * Copies the points, places the copy, then walks subpaths and changes side by side, both in the
 * order of the points, and draws where they overlap.
 */
#include "rq_core/vector/Symbol.h"

#include "rq_core/geometry/TransformStack.h"
#include "rq_core/geometry/coordinates.h"
#include "rq_core/iface/UQSimpleVect.h"

#include <vector>

namespace qel {

void Symbol::reset()
{
    StyledPoly::reset();
    m_reservedA = -1;
    m_reservedB = -1;
    m_boundingRect = {};
}

void Symbol::render(int x, int y, TransformStack const* transforms, UQSimpleVect& out) const
{
    if (changeCount() == 0)
        return;
    std::vector<GDIPOINTtag> placed(points(), points() + pointCount());
    if (transforms)
        transforms->transformPoints(placed.data(), placed.data(), pointCount());
    for (GDIPOINTtag& point : placed)
        point = {moved(point.x, x), moved(point.y, y)};

    int change = 0;
    int begin = 0;
    for (int subpath = 0; subpath < subpathCount(); ++subpath) {
        int const end = begin + subpathLengths()[subpath];
        for (;; ++change) {
            // The last change runs to the end of the points, so `to` reaches `end` before the
            // index passes that change. One subpath of 5 points with changes at 0 and 3 gives
            // points 0 to 2, then 3 and 4.
            int const runEnd = change + 1 < changeCount() ? changes()[change + 1].point : pointCount();
            int const from = std::max(begin, changes()[change].point);
            int const to = std::min(end, runEnd);
            if (to >= from)
                out.polygon(placed.data() + from, to - from, getStyleChangePen(change), getStyleChangeBrush(change));
            // The change isn't advanced here, as it may go on into the next subpath.
            if (to >= end)
                break;
        }
        begin = end;
    }
}

}
