#include "rq_core/gdi/MappingMode.h"

#include "rq_core/geometry/coordinates.h"

#include <cmath>

namespace qel {

namespace {

/// Half of the extent is added even to negative distances. That has to stay: it decides on which pixel an edge lands.
int convertCoordinate(int value, int fromOrigin, int fromExtent, int toOrigin, int toExtent)
{
    if (fromExtent == 1 && toExtent == 1)
        return moved(value, 1LL * toOrigin - fromOrigin);
    if (fromExtent == 0)
        fromExtent = 1;
    double const distance = static_cast<double>(value) - fromOrigin;
    return truncateTo<int>(std::trunc((distance * toExtent + (fromExtent >> 1)) / fromExtent) + toOrigin);
}

/// A value that convertCoordinate() turns into `result`. Converting back is rounded in the same direction, so it may give the value beside.
int coordinateFor(int result, int fromOrigin, int fromExtent, int toOrigin, int toExtent)
{
    auto const isRight = [&](int value) { return convertCoordinate(value, fromOrigin, fromExtent, toOrigin, toExtent) == result; };
    int const value = convertCoordinate(result, toOrigin, toExtent, fromOrigin, fromExtent);
    if (isRight(value))
        return value;
    // Several values may be cut to this result: take the one in the middle, and of two the one nearer to the origin.
    double const distance = static_cast<double>(result) - toOrigin;
    double const middle = distance + (distance > 0 ? 0.5 : distance < 0 ? -0.5 : 0);
    double const exact = (middle * fromExtent - (fromExtent >> 1)) / (toExtent ? toExtent : 1);
    int const better = truncateTo<int>(std::copysign(std::ceil(std::abs(exact) - 0.5), exact) + fromOrigin);
    return isRight(better) ? better : value;
}

}

GDIPOINTtag MappingMode::pointOn(GDIPOINTtag const& pixel) const
{
    return {coordinateFor(pixel.x, m_window.origin.x, m_window.extents.width, m_viewport.origin.x, m_viewport.extents.width),
        coordinateFor(pixel.y, m_window.origin.y, m_window.extents.height, m_viewport.origin.y, m_viewport.extents.height)};
}

GDIRECTtag MappingMode::onePixelLarger(GDIRECTtag rectangle) const
{
    GDIRECTtag pixels;
    LPtoDP(rectangle, &pixels);
    GDIPOINTtag const next = pointOn({moved(std::max(pixels.left, pixels.right), 1), moved(std::max(pixels.top, pixels.bottom), 1)});
    (pixels.left > pixels.right ? rectangle.left : rectangle.right) = next.x;
    (pixels.top > pixels.bottom ? rectangle.top : rectangle.bottom) = next.y;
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
