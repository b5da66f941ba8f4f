/*
 * Makes lines from given vertices or from new ones, and draws them with the pen of their style.
 */
#include "rq_core/scene3d/Line3D.h"

#include "rq_core/iface/SharedRecords.h"
#include "rq_core/iface/UQVect.h"
#include "rq_core/scene3d/Factory3D.h"
#include "rq_core/scene3d/Style3D.h"

namespace qel {

Line3D* Factory3D::createLine(Vertex3D& a, Vertex3D& b, Style3D& style)
{
    return make<Line3D>(&a, &b, style);
}

Line3D* Factory3D::createLine(Point3D const& a, Point3D const& b, Style3D& style)
{
    // `start` is held by reference while the second vertex is added, so the list must not move its
    // vertices.
    Vertex3D& start = *m_vertexList.addVertex(a);
    return createLine(start, *m_vertexList.addVertex(b), style);
}

Vertex3D& Line3D::corner(int i) const
{
    if (i != 0 && i != 1)
        throw Exception(ERR_INVALID_ARGUMENT, "Index is out of range");
    return i == 0 ? *m_start : *m_end;
}

void Line3D::render(TransformStack const* stack, UQVect& vect, UQText&)
{
    GDIPOINTtag points[2];
    // With a missing value at either end fewer than two points come back, and nothing is drawn.
    if (style().hasLine() && devicePoints(stack, points) == 2)
        vect.line(points[0].x, points[0].y, points[1].x, points[1].y, &style().pen(), nullptr);
}

}
