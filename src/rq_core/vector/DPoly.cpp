/*
 * Fills a path with points in double precision, taken from whole points or from curves cut into
 * short lines, and tests whether a point lies inside. Curves are evaluated at even steps of their
 * parameter, straight into the room that addPoints(count) returns. The test then walks the
 * subpaths, which lie one behind the other in points().
 */
#include "rq_core/vector/DPoly.h"

#include "rq_core/geometry/point_in_polygon.h"

namespace qel {

void DPoly::addPoints(GDIPOINTtag const* points, int count)
{
    QELDPOINTtag* const added = addPoints(count);
    for (int i = 0; i < count; ++i)
        added[i] = {static_cast<double>(points[i].x), static_cast<double>(points[i].y)};
}

void DPoly::addQuadBezier(GDIPOINTtag const& start, GDIPOINTtag const& control, GDIPOINTtag const& end, int count)
{
    // At least one segment, because `t` is divided by their number.
    int const segments = std::max(count, 2) - 1;
    QELDPOINTtag* const added = addPoints(segments + 1);
    for (int i = 0; i <= segments; ++i) {
        // The weights stay in single precision: in double some points would move to the next pixel.
        float const t = static_cast<float>(i) / static_cast<float>(segments);
        // Halfway the weights are 0.25, 0.5 and 0.25, so (0, 0), (10, 20) and (20, 0) give (10,
        // 10).
        double const first = (1 - t) * (1 - t);
        double const second = 2 * t * (1 - t);
        double const third = t * t;
        added[i] = {first * start.x + second * control.x + third * end.x, first * start.y + second * control.y + third * end.y};
    }
}

void DPoly::addCubicBezier(
    GDIPOINTtag const& start, GDIPOINTtag const& control1, GDIPOINTtag const& control2, GDIPOINTtag const& end, int count)
{
    if (count <= 2 || (control1 == start && control2 == end)) {
        addPoint(start.x, start.y, true);
        addPoint(end.x, end.y, true);
        return;
    }
    // `t` and `u` count whole steps and add up to `segments`, so the weights add up to its cube:
    // the middle one of 3 points is (a + 3b + 3c + d) / 8.
    double const segments = count - 1;
    QELDPOINTtag* const added = addPoints(count);
    for (int i = 0; i < count; ++i) {
        double const t = i;
        double const u = segments - t;
        // One division at the end, so that both ends are exact.
        auto const at = [&](int a, int b, int c, int d) {
            return (u * u * u * a + 3 * t * u * u * b + 3 * t * t * u * c + t * t * t * d) / (segments * segments * segments);
        };
        added[i] = {at(start.x, control1.x, control2.x, end.x), at(start.y, control1.y, control2.y, end.y)};
    }
}

bool DPoly::pointInPoly(GDIPOINTtag const& point) const
{
    bool isInside = false;
    QELDPOINTtag const* subpath = points();
    for (int i = 0; i < subpathCount(); ++i) {
        int const count = subpathLengths()[i];
        // Each subpath around the point flips the result, so a point in a hole, within two
        // outlines, counts as outside.
        isInside ^= isPointInPolygon(subpath, count, point);
        subpath += count;
    }
    return isInside;
}

}
