#include "gdi/MappingMode.h"

#include "util/Truncate.h"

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

}

GDIRECTtag MappingMode::onePixelLarger(GDIRECTtag rectangle) const
{
    GDIRECTtag device;
    LPtoDP(rectangle, &device);
    // Where an axis is turned round, the device sees the left side on the right.
    GDIPOINTtag last{
        truncateTo<int>(std::max(device.left, device.right) + 1ll), truncateTo<int>(std::max(device.top, device.bottom) + 1ll)};
    DPtoLP(&last, 1);
    (device.left > device.right ? rectangle.left : rectangle.right) = last.x;
    (device.top > device.bottom ? rectangle.top : rectangle.bottom) = last.y;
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
