#include "rq_core/scene3d/Pieces3D.h"

#include "rq_core/scene3d/ComplexObject3D.h"
#include "rq_core/scene3d/Factory3D.h"
#include "rq_core/scene3d/Scene3D.h"
#include "rq_core/scene3d/Triangle3D.h"

#include <algorithm>

namespace qel {

Pieces3D::Pieces3D(Figure3D& figure)
    : m_figure(figure)
{
    // The plane may not have followed its corners yet.
    if (Plane3D const* const plane = figure.plane())
        Plane3D::calculateNormal(plane->p0->world, plane->p1->world, plane->p2->world, m_normal);
}

bool Pieces3D::isFlat(Vertex3D const& a, Vertex3D const& b, Vertex3D const& c) const
{
    Point3D normal;
    if (!Plane3D::calculateNormal(a.world, b.world, c.world, normal))
        return true;
    if (Point3D::crossProduct(normal, m_normal).vectorLength() <= 0.001f)
        return false;
    float const longest = std::max({a.world.distanceToPoint(b.world), b.world.distanceToPoint(c.world), c.world.distanceToPoint(a.world)});
    return Point3D::crossProduct(b.world - a.world, c.world - a.world).vectorLength() < 0.0001f * longest * longest;
}

Triangle3D* Pieces3D::add(Vertex3D& a, Vertex3D& b, Vertex3D& c, unsigned int hiddenEdges, Object3D& previous) const
{
    if (isFlat(a, b, c))
        return nullptr;
    Triangle3D* const piece = m_figure.scene().factory().createTriangle(a, b, c, m_figure.style(), hiddenEdges);
    if (Point3D::dotProduct(piece->plane()->normal.world, m_normal) < 0)
        piece->turnRound();
    piece->plane()->calculateAlignedNormal();
    piece->copyAttributesFrom(m_figure);
    m_figure.parent()->insertObjectAfter(previous, *piece);
    return piece;
}

void Pieces3D::finish() const
{
    m_figure.parent()->removeObject(m_figure);
    delete &m_figure;
}

}
