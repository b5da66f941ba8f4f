/*
 * Turns a flat figure into the corners and sides of a solid. Call createSolid() first, so that a
 * figure it rejects leaves no new vertices behind; the constructor then orders the base and makes
 * the top, which addSides() joins.
 */
#include "rq_core/scene3d/Prism3D.h"

#include "rq_core/scene3d/ComplexObject3D.h"
#include "rq_core/scene3d/Factory3D.h"
#include "rq_core/scene3d/Figure3D.h"
#include "rq_core/scene3d/Scene3D.h"
#include "rq_core/scene3d/shapes.h"

#include <algorithm>

namespace qel {

Element3D& Prism3D::createSolid(Figure3D& base)
{
    if (!dynamic_cast<Group3D*>(base.parent()))
        throw Exception(ERR_INVALID_ARGUMENT, "This figure is already part of an element");
    return *base.scene().factory().createElement();
}

Prism3D::Prism3D(Figure3D& base, Point3D const& direction)
    : m_figure(base)
{
    int const count = base.vertexCount();
    for (int i = 0; i < count; ++i)
        m_base.push_back(&base.vertexAt(i));

    Point3D normal; // that of the whole outline, since the plane of the figure may go through a dent
    Point3D const first = m_base[0]->world;
    for (int i = 0; i < count; ++i)
        normal += Point3D::crossProduct(this->base(i).world - first, this->base(i + 1).world - first);
    m_reversed = Point3D::dotProduct(normal, direction) > 0;
    // The base must face away from the top. Corner 0 keeps its place: 0 1 2 3 becomes 0 3 2 1.
    if (m_reversed)
        std::reverse(m_base.begin() + 1, m_base.end());

    for (Vertex3D const* corner : m_base)
        m_top.push_back(base.scene().factory().vertexList().addVertex(corner->world + direction));
}

void Prism3D::addSides(Element3D& solid, bool withoutPen) const
{
    Style3D& style = withoutPen ? styleWithoutPen(m_figure.scene().factory(), m_figure.style()) : m_figure.style();
    // Neighbouring sides share their vertices, and after the last corner i + 1 wraps to 0, which
    // closes the ring.
    for (int i = 0; i < count(); ++i)
        addFace(solid, base(i), top(i), top(i + 1), base(i + 1), style);
}

}
