/*
 * Makes and draws triangles, and cuts or extrudes them into further figures. The corners are
 * vertices of the scene's list, reached through the plane, and bit i of a mask hides the outline
 * of the edge that begins at corner i. Code that reorders or splits the corners must therefore
 * carry the mask along, as turnRound() and bisect() do.
 */
#include "rq_core/scene3d/Triangle3D.h"

#include "rq_core/iface/SharedRecords.h"
#include "rq_core/iface/UQVect.h"
#include "rq_core/scene3d/ComplexObject3D.h"
#include "rq_core/scene3d/Factory3D.h"
#include "rq_core/scene3d/Pieces3D.h"
#include "rq_core/scene3d/Prism3D.h"
#include "rq_core/scene3d/Scene3D.h"

namespace qel {

Triangle3D* Factory3D::createTriangle(Vertex3D& a, Vertex3D& b, Vertex3D& c, Style3D& style, unsigned int edgeMask)
{
    return make<Triangle3D>(a, b, c, style, edgeMask);
}

Triangle3D* Factory3D::createTriangle(Point3D const& a, Point3D const& b, Point3D const& c, Style3D& style, unsigned int edgeMask)
{
    // Separate statements fix the order in which the vertices are added; the order in which
    // arguments are evaluated is unspecified.
    Vertex3D& first = *m_vertexList.addVertex(a);
    Vertex3D& second = *m_vertexList.addVertex(b);
    return createTriangle(first, second, *m_vertexList.addVertex(c), style, edgeMask);
}

Triangle3D::Triangle3D(Scene3D& scene, Vertex3D& a, Vertex3D& b, Vertex3D& c, Style3D& style, unsigned int hiddenEdges)
    : Figure3D(scene, style)
    , m_hiddenEdges(hiddenEdges)
{
    createPlane(a, b, c);
}

Vertex3D& Triangle3D::corner(int i) const
{
    return plane()->vertexAt(i);
}

void Triangle3D::turnRound()
{
    *plane() = Plane3D(corner(0), corner(2), corner(1));
    // Edge 0 now runs along the old edge 2, edge 1 along itself, and edge 2 along the old edge 0.
    // A mask of 1 becomes 4.
    m_hiddenEdges = edges(hides(2), hides(1), hides(0));
}

void Triangle3D::render(TransformStack const* stack, UQVect& vect, UQText&)
{
    GDIPOINTtag points[3];
    if (devicePoints(stack, points) < 3)
        return;
    Brush const* const brush = style().brush(litColor, specularColor);
    // One call can fill and outline here. With the scene's outline pen, hidden edges are drawn
    // too.
    if (m_hiddenEdges == 0 || scene().useOutlinePen) {
        vect.polygon(points, 3, style().pen(litColor, specularColor), brush, nullptr);
        return;
    }
    // Where the output smooths edges, light would shine through between the pieces of a figure. The outline of a half-transparent one would
    // be a dark line there.
    bool const isOpaque = brush && brush->style() == UQBRUSHSTYLE_SOLID && brush->foregroundAlpha() == 0;
    vect.polygon(points, 3, isOpaque ? style().fillPen(litColor, specularColor) : nullptr, brush, nullptr);
    if (isOpaque && style().pen().style() == UQPENSTYLE_NONE)
        return;
    // Fetched only after the polygon is drawn, because fillPen() and pen() share their storage and
    // one call may overwrite the result of the other.
    Pen const* const pen = style().pen(litColor, specularColor);
    if (!pen)
        return;
    for (int i = 0; i < 3; ++i) {
        GDIPOINTtag const& end = points[(i + 1) % 3];
        if (!hides(i))
            vect.line(points[i].x, points[i].y, end.x, end.y, pen, nullptr);
    }
}

bool Triangle3D::decompose(ArrayList<Triangle3D*>* triangles)
{
    // A triangle can't be split further, so it hands over itself. With null the caller just gets
    // the answer.
    if (triangles)
        triangles->add(this);
    return true;
}

bool Triangle3D::bisect(Plane3D const& plane, ArrayList<Figure3D*>* pieces)
{
    if (&plane == this->plane())
        return false;

    // Edge i begins at corner i.
    Point3D cuts[3];
    int crossings[3];
    int cutEdges = 0;
    int lastCutEdge = 0;
    int wholeEdge = 0;
    for (int i = 0; i < 3; ++i) {
        crossings[i] = Point3D::intersectionPoint(
            corner(i).world, corner((i + 1) % 3).world, plane.p0->world, plane.p1->world, plane.p2->world, cuts[i]);
        bool const isCut = crossings[i] == Point3D::CROSSING_BETWEEN;
        cutEdges += isCut;
        (isCut ? lastCutEdge : wholeEdge) = i;
    }
    // If the triangle lies in the plane, rounding may still find a crossing with its third edge.
    bool const isParallel = crossings[0] == Point3D::CROSSING_NONE && crossings[1] == Point3D::CROSSING_NONE;
    // With no cut edge the plane misses the triangle or only touches it. A plane can't cross all
    // three edges between their ends, so three cuts come from rounding.
    if (isParallel || cutEdges == 0 || cutEdges == 3)
        return false;

    // The plane cuts the edge from a to b, and either goes through c or cuts the edge from c to a too.
    int const ab = cutEdges == 1 ? lastCutEdge : (wholeEdge + 2) % 3;
    // If only edge 1 is cut, ab = 1, bc = 2 and ca = 0, so c is corner 0, opposite the cut. If
    // edge 0 is the whole one, ab = 2, bc = 0 and ca = 1.
    int const bc = (ab + 1) % 3;
    int const ca = (ab + 2) % 3;
    Vertex3D& a = corner(ab);
    Vertex3D& b = corner(bc);
    Vertex3D& c = corner(ca);
    VertexList3D& vertices = scene().factory().vertexList();
    // The pieces share this vertex. The references to a, b and c stay good, as vertices never
    // move.
    Vertex3D& cutAB = *vertices.addVertex(cuts[ab]);

    Pieces3D const parts(*this);
    auto const add = [&](Vertex3D& first, Vertex3D& second, Vertex3D& third, unsigned int hidden, Object3D& previous) {
        Triangle3D* const piece = parts.add(first, second, third, hidden, previous);
        if (piece && pieces)
            pieces->add(piece);
        return piece;
    };
    // The edges of a piece are hidden when they are new or lie on a hidden one.
    if (cutEdges == 1) {
        Triangle3D* const piece = add(a, cutAB, c, edges(hides(ab), true, hides(ca)), *this);
        add(b, c, cutAB, edges(hides(bc), true, hides(ab)), piece ? *piece : *this);
    } else {
        Vertex3D& cutCA = *vertices.addVertex(cuts[ca]);
        // The plane leaves a triangle at a and a rest with four corners, which a new edge from c
        // to cutAB halves. The pieces run round in the same direction as a, b, c, so they face the
        // same way. If no edge was hidden, their masks are 6, 2 and 2.
        add(c, cutCA, cutAB, edges(hides(ca), true, true), *this);
        add(b, c, cutAB, edges(hides(bc), true, hides(ab)), *this);
        add(a, cutAB, cutCA, edges(hides(ab), true, hides(ca)), *this);
    }
    parts.finish();
    return true;
}

Element3D* Triangle3D::extrude(Point3D const& direction, bool sidesWithoutPen)
{
    Element3D& solid = Prism3D::createSolid(*this);
    Prism3D const prism(*this, direction);
    // Mask 0 outlines the whole top, even above an edge that this triangle hides.
    Triangle3D* const top = scene().factory().createTriangle(prism.top(0), prism.top(2), prism.top(1), style(), 0);
    // turnRound() exchanges corners 1 and 2, so it waits until the prism and the top are made from
    // the old order.
    if (prism.isReversed())
        turnRound();
    solid.addObject(*this);
    solid.addObject(*top);
    prism.addSides(solid, sidesWithoutPen);
    return &solid;
}

}
