#include "rq_core/gdi/MappingMode.h"

#include "rq_core/util/Truncate.h"

#include <algorithm>
#include <cmath>

namespace qel {

namespace {

/// Half of the extent is added whatever the sign of the distance: on which pixel an edge lands depends on it.
int convertCoordinate(int value, int fromOrigin, int fromExtent, int toOrigin, int toExtent)
{
    if (fromExtent == 0)
        fromExtent = 1;
    double const distance = static_cast<double>(value) - fromOrigin;
    return truncateTo<int>(std::trunc((distance * toExtent + (fromExtent >> 1)) / fromExtent) + toOrigin);
}

/// Moves the end that the device has further to the right or down by one of its pixels.
void moveFarEnd(int& a, int& b, int windowOrigin, int windowExtent, int viewportOrigin, int viewportExtent)
{
    int const deviceA = convertCoordinate(a, windowOrigin, windowExtent, viewportOrigin, viewportExtent);
    int const deviceB = convertCoordinate(b, windowOrigin, windowExtent, viewportOrigin, viewportExtent);
    int& end = deviceA > deviceB ? a : b;
    if ((windowExtent < 0) == (viewportExtent < 0)) {
        int const next = truncateTo<int>(std::max(deviceA, deviceB) + 1ll);
        end = convertCoordinate(next, viewportOrigin, viewportExtent, windowOrigin, windowExtent);
    } else {
        // A turned axis rounds the same way there and back, which could make it two pixels.
        end = truncateTo<int>(end - std::abs(1.0 * windowExtent / (viewportExtent ? viewportExtent : 1)));
    }
}

}

GDIRECTtag MappingMode::onePixelLarger(GDIRECTtag rectangle) const
{
    auto const& [windowOrigin, window] = m_window;
    auto const& [viewportOrigin, viewport] = m_viewport;
    moveFarEnd(rectangle.left, rectangle.right, windowOrigin.x, window.width, viewportOrigin.x, viewport.width);
    moveFarEnd(rectangle.top, rectangle.bottom, windowOrigin.y, window.height, viewportOrigin.y, viewport.height);
    return rectangle;
}

void MappingMode::convert(Frame const& from, Frame const& to, int* x, int* y)
{
    *x = convertCoordinate(*x, from.origin.x, from.extents.width, to.origin.x, to.extents.width);
    *y = convertCoordinate(*y, from.origin.y, from.extents.height, to.origin.y, to.extents.height);
}

void MappingMode::convert(Frame const& from, Frame const& to, GDIPOINTtag const* source, GDIPOINTtag* target, int count)
{
    for (int i = 0; i < count; ++i) {
        target[i] = source[i];
        convert(from, to, &target[i].x, &target[i].y);
    }
}

void MappingMode::convert(Frame const& from, Frame const& to, GDIRECTtag const& source, GDIRECTtag* target)
{
    *target = source;
    convert(from, to, &target->left, &target->top);
    convert(from, to, &target->right, &target->bottom);
}

}
