#include "gdi/MappingMode.h"

#include "util/Truncate.h"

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
