/*
 * Supports the makers of shapes: it adds faces to a solid unless they have no area, provides a
 * style without a line, and throws for sizes of zero.
 */
#include "rq_core/scene3d/shapes.h"

#include "rq_core/scene3d/ComplexObject3D.h"
#include "rq_core/scene3d/Factory3D.h"
#include "rq_core/scene3d/Quadrangle3D.h"
#include "rq_core/scene3d/Scene3D.h"
#include "rq_core/scene3d/Triangle3D.h"

namespace qel {

void refuseZero(char const* maker, char const* what)
{
    throw Exception(ERR_INVALID_ARGUMENT, String("Factory3D::").append(maker).append(": ").append(what).append(" must not be zero"));
}

static bool hasArea(Vertex3D const& a, Vertex3D const& b, Vertex3D const& c)
{
    Point3D normal;
    return Plane3D::calculateNormal(a.world, b.world, c.world, normal);
}

void addFace(Element3D& solid, Vertex3D& a, Vertex3D& b, Vertex3D& c, Style3D& style)
{
    // Tested before the triangle is made, because its constructor throws when the corners lie on
    // one line.
    if (hasArea(a, b, c))
        solid.addObject(*solid.scene().factory().createTriangle(a, b, c, style, 0));
}

void addFace(Element3D& solid, Vertex3D& a, Vertex3D& b, Vertex3D& c, Vertex3D& d, Style3D& style)
{
    if (hasArea(a, b, c))
        solid.addObject(*solid.scene().factory().createQuadrangle(a, b, c, d, style, 0));
}

Style3D& styleWithoutPen(Factory3D& factory, Style3D& style)
{
    if (!style.hasLine())
        return style;
    // A copy, because other figures may be drawn with the given style. The registry owns it, and
    // each such call adds another.
    Style3D& copy = *factory.styleRegistry().createStyle(style);
    copy.editPen().setNull();
    return copy;
}

}
