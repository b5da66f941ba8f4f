/*
 * Sends points through the transform stack as floats and cuts them to whole numbers only at the
 * end, one point at a time.
 */
#include "rq_core/scene3d/Transform3D.h"

#include "rq_core/geometry/TransformStack.h"
#include "rq_core/iface/SharedRecords.h"
#include "rq_core/scene3d/Point3D.h"
#include "rq_core/util/Truncate.h"

namespace qel {

void Transform3D::transformPoint(Point3D const& point, GDIPOINTtag& out) const
{
    // Copies, because the stack changes the coordinates in place.
    float x = point.x;
    float y = point.y;
    m_stack->transformPoint(&x, &y);
    out = {truncateTo<int>(x), truncateTo<int>(y)};
}

void Transform3D::transformPoints(Point3D const* in, GDIPOINTtag* out, int count) const
{
    for (int i = 0; i < count; ++i)
        transformPoint(in[i], out[i]);
}

}
