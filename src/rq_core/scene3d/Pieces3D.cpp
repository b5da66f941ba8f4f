/*
 * Splits one figure into triangles and lines that use vertices of the scene. The constructor takes
 * the figure's normal, add() and addLine() make pieces with the scene's factory, and place()
 * copies the attributes and links them into the figure's group. addInside() feeds them from a
 * triangulation. finish() has to come last, because the other methods still read style, attributes
 * and parent from the figure.
 */
#include "rq_core/scene3d/Pieces3D.h"

#include "rq_core/scene3d/ComplexObject3D.h"
#include "rq_core/scene3d/Factory3D.h"
#include "rq_core/scene3d/Line3D.h"
#include "rq_core/scene3d/Polygon3D.h"
#include "rq_core/scene3d/Scene3D.h"
#include "rq_core/scene3d/Triangle3D.h"
#include "rq_core/scene3d/triangulation.h"

#include <algorithm>
#include <cassert>

namespace qel {

Pieces3D::Pieces3D(Figure3D& figure)
    : m_figure(figure)
{
    // place() and finish() use the parent without a test of their own.
    assert(figure.parent());
    // The normal of the plane may be that from before the figure was turned.
    if (Plane3D const* const plane = figure.plane())
        Plane3D::calculateNormal(plane->p0->world, plane->p1->world, plane->p2->world, m_normal);
}

bool Pieces3D::isFlat(Vertex3D const& a, Vertex3D const& b, Vertex3D const& c) const
{
    Point3D normal;
    if (!Plane3D::calculateNormal(a.world, b.world, c.world, normal))
        return true;
    // For two unit vectors this length is the sine of the angle between them. A triangle that is
    // parallel to the figure is accepted however thin it is, and so is one with a normal when the
    // figure itself has none.
    if (Point3D::crossProduct(normal, m_normal).vectorLength() <= 0.001f)
        return false;
    // The cross product is the longest side times the height over it, so this asks whether the
    // height is below a ten-thousandth of that side. With a longest side of 100 the limit is 0.01.
    float const longest = std::max({a.world.distanceToPoint(b.world), b.world.distanceToPoint(c.world), c.world.distanceToPoint(a.world)});
    return Point3D::crossProduct(b.world - a.world, c.world - a.world).vectorLength() < 0.0001f * longest * longest;
}

Triangle3D* Pieces3D::add(Vertex3D& a, Vertex3D& b, Vertex3D& c, unsigned int hiddenEdges, Object3D& previous) const
{
    if (isFlat(a, b, c))
        return nullptr;
    Triangle3D* const piece = m_figure.scene().factory().createTriangle(a, b, c, m_figure.style(), hiddenEdges);
    // The corners may come in either order. Without a normal of the figure the product is 0 and
    // the piece stays as it was made.
    if (Point3D::dotProduct(piece->plane()->normal.world, m_normal) < 0)
        piece->turnRound();
    // Making the plane computes only its world normal.
    piece->plane()->calculateAlignedNormal();
    place(*piece, previous);
    return piece;
}

Figure3D* Pieces3D::addLine(Vertex3D& start, Vertex3D& end) const
{
    Factory3D& factory = m_figure.scene().factory();
    Figure3D* piece;
    if (dynamic_cast<Line3D*>(&m_figure)) {
        piece = factory.createLine(start, end, m_figure.style());
    } else {
        // Start, end and start again give calculateNormal() an edge of length 0, so this polygon
        // gets no plane.
        Polygon3D* const polygon = factory.createPolygon(m_figure.style());
        for (Vertex3D* corner : {&start, &end, &start})
            polygon->addVertex(*corner);
        piece = polygon;
    }
    place(*piece, m_figure);
    return piece;
}

void Pieces3D::addInside(ArrayList<Vertex3D*> const& outline, ArrayList<Triangle3D*>* triangles, ArrayList<Figure3D*>* lines) const
{
    OutlineParts const parts = triangulate(outline, m_figure.scene().factory().vertexList());
    for (OutlineTriangle const& triangle : parts.triangles) {
        auto const& corners = triangle.corners;
        Triangle3D* const piece = add(*corners[0], *corners[1], *corners[2], triangle.hiddenEdges, m_figure);
        if (piece && triangles)
            triangles->add(piece);
        // A triangle too thin to be added may still have a part of the outline.
        for (int i = 0; i < 3 && !piece && lines; ++i) {
            // Bit i stands for the edge from corner i to the next one. A value of 5 hides edges 0
            // and 2, so only the line from corner 1 to corner 2 is added.
            if (!(triangle.hiddenEdges >> i & 1))
                lines->add(addLine(*corners[i], *corners[(i + 1) % 3]));
        }
    }
    if (!lines)
        return;
    for (auto const& [start, end] : parts.lines)
        lines->add(addLine(*start, *end));
}

void Pieces3D::place(Figure3D& piece, Object3D& previous) const
{
    piece.copyAttributesFrom(m_figure);
    m_figure.parent()->insertObjectAfter(previous, piece);
}

void Pieces3D::finish() const
{
    // Taken out of the group first, so that the group has no link to a deleted figure. After this
    // the Pieces3D object must not be used again.
    m_figure.parent()->removeObject(m_figure);
    delete &m_figure;
}

}
