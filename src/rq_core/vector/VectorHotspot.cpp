/*
 * Copies a hotspot's corners and works out their bounds once, at construction; hit tests then use
 * only these copies.
 */
#include "rq_core/vector/VectorHotspot.h"

#include "rq_core/geometry/point_in_polygon.h"
#include "rq_core/util/Exception.h"
#include "rq_core/util/Geometry.h"

#include <algorithm>

namespace qel {

VectorHotspot::VectorHotspot(UQHotspotTypetag type, GDIPOINTtag const* points, int count)
    : m_pointCount(count)
    , m_type(type)
{
    // Negative counts also stop here, before the casts below could turn -1 into 4294967295.
    if (count < 3)
        throw Exception(ERR_INVALID_ARGUMENT, "Hotspots must have at least 3 points");
    m_points = std::make_unique_for_overwrite<GDIPOINTtag[]>(static_cast<unsigned int>(count));
    std::copy_n(points, count, m_points.get());
    m_bounds = Geometry::boundsOf(points, static_cast<unsigned int>(count));
}

bool VectorHotspot::containsPoint(GDIPOINTtag const& p) const
{
    // Four comparisons spare distant points the polygon test. Points on the edges of the bounds
    // still pass, so the polygon test decides about them.
    bool const isNear = p.x >= m_bounds.left && p.x <= m_bounds.right && p.y >= m_bounds.top && p.y <= m_bounds.bottom;
    return isNear && isPointInPolygon(m_points.get(), m_pointCount, p);
}

VectorMarkerHotspot::VectorMarkerHotspot(
    GDIPOINTtag const& anchor, unsigned int markerType, int markerSize, unsigned int color, GDIPOINTtag const* points, int count)
    : VectorHotspot(UQHOTSPOTTYPE_MARKER, points, count)
    , m_anchor(anchor)
    , m_marker(markerType, markerSize)
{
    Pen pen;
    pen.setPen(color, 0, 0, 0, UQPENSTYLE_SOLID, UQPENENDCAP_ROUND, UQPENJOIN_ROUND);
    m_marker.setPen(pen);
}

}
