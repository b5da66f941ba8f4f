#include "rq_core/scene3d/Quadrangle3D.h"

#include "rq_core/iface/SharedRecords.h"
#include "rq_core/iface/UQVect.h"
#include "rq_core/scene3d/ComplexObject3D.h"
#include "rq_core/scene3d/Factory3D.h"
#include "rq_core/scene3d/Pieces3D.h"
#include "rq_core/scene3d/Prism3D.h"
#include "rq_core/scene3d/Scene3D.h"
#include "rq_core/scene3d/Triangle3D.h"
#include "rq_core/scene3d/shapes.h"

#include <algorithm>
#include <array>

namespace qel {

Quadrangle3D* Factory3D::createQuadrangle(Vertex3D& a, Vertex3D& b, Vertex3D& c, Vertex3D& d, Style3D& style, unsigned int edgeMask)
{
    return make<Quadrangle3D>(a, b, c, d, style, edgeMask);
}

Quadrangle3D* Factory3D::createQuadrangle(
    Point3D const& a, Point3D const& b, Point3D const& c, Point3D const& d, Style3D& style, unsigned int edgeMask)
{
    Vertex3D& first = *m_vertexList.addVertex(a);
    Vertex3D& second = *m_vertexList.addVertex(b);
    Vertex3D& third = *m_vertexList.addVertex(c);
    return createQuadrangle(first, second, third, *m_vertexList.addVertex(d), style, edgeMask);
}

Quadrangle3D* Factory3D::createParallelogram(Vertex3D& a, Vertex3D& b, Vertex3D& c, Style3D& style)
{
    return createQuadrangle(a, b, c, *m_vertexList.addVertex(c.world - (b.world - a.world)), style, 0);
}

Quadrangle3D* Factory3D::createParallelogram(Point3D const& a, Point3D const& b, Point3D const& c, Style3D& style)
{
    Vertex3D& first = *m_vertexList.addVertex(a);
    Vertex3D& second = *m_vertexList.addVertex(b);
    return createParallelogram(first, second, *m_vertexList.addVertex(c), style);
}

/// `firstAxisFirst` gives the order of the corners, and with it the side from which the rectangle is seen.
static Quadrangle3D* createRectangle(
    Factory3D& factory, PlaneAxes const& axes, Point3D const& corner, float width, float height, bool firstAxisFirst, Style3D& style)
{
    Point3D const along1 = moved(corner, axes.first, width);
    Point3D const along2 = moved(corner, axes.second, height);
    Point3D const opposite = moved(corner, axes, width, height);
    return firstAxisFirst ? factory.createQuadrangle(corner, along1, opposite, along2, style, 0)
                          : factory.createQuadrangle(corner, along2, opposite, along1, style, 0);
}

/// A single negative size reverses the order of the corners.
static float facingOf(float width, float height, float facing)
{
    return (width > 0 && height < 0) || (width < 0 && height > 0) ? -facing : facing;
}

Quadrangle3D* Factory3D::createXYRectangle(Point3D const& corner, float width, float height, float facing, Style3D& style)
{
    return createRectangle(*this, XY_AXES, corner, width, height, facingOf(width, height, facing) > 0, style);
}

Quadrangle3D* Factory3D::createXZRectangle(Point3D const& corner, float width, float height, float facing, Style3D& style)
{
    return createRectangle(*this, XZ_AXES, corner, width, height, !(facingOf(width, height, facing) > 0), style);
}

Quadrangle3D* Factory3D::createYZRectangle(Point3D const& corner, float width, float height, float facing, Style3D& style)
{
    return createRectangle(*this, YZ_AXES, corner, width, height, facingOf(width, height, facing) >= 0, style);
}

Quadrangle3D::Quadrangle3D(Scene3D& scene, Vertex3D& a, Vertex3D& b, Vertex3D& c, Vertex3D& d, Style3D& style, unsigned int hiddenEdges)
    : Figure3D(scene, style)
    , m_fourth(&d)
    , m_hiddenEdges(hiddenEdges)
{
    createPlane(a, b, c);
}

Vertex3D& Quadrangle3D::corner(int i) const
{
    return i == 3 ? *m_fourth : plane()->vertexAt(i);
}

void Quadrangle3D::render(TransformStack const* stack, UQVect& vect, UQText&)
{
    GDIPOINTtag points[4];
    if (devicePoints(stack, points) == 4)
        vect.polygon(points, 4, style().pen(litColor, specularColor), style().brush(litColor, specularColor), nullptr);
}

bool Quadrangle3D::decompose(ArrayList<Triangle3D*>* triangles)
{
    auto const at = [&](int i) -> Vertex3D& { return corner(i % 4); };
    for (int i = 0; i < 4; ++i) {
        if (!at(i).world.isFinite())
            return false; // half of it would be drawn, though it isn't as a whole
    }
    auto const angle = [&](int i) { return at(i).world.vertexAngle(at(i + 3).world, at(i + 1).world); };
    auto const normal = [&](int i) {
        Point3D result;
        Plane3D::calculateNormal(at(i).world, at(i + 1).world, at(i + 2).world, result);
        return result;
    };
    // The diagonal runs from corner `start` to the one opposite. If the two triangles beside it face to opposite sides, it lies outside of
    // the figure.
    auto const isOutside = [&](int i) { return Point3D::dotProduct(normal(i), normal(i + 2)) < 0; };
    int start = angle(0) > 0 || angle(2) > 0 ? 0 : 1;
    if (isOutside(start))
        start = 1 - start;

    Pieces3D const parts(*this);
    if (isOutside(start)) {
        // Both diagonals lie outside when two edges cross, as in a band between two lines that cross.
        ArrayList<Vertex3D*> outline;
        for (int i = 0; i < 4; ++i)
            outline.add(&at(i));
        parts.addInside(outline, triangles, nullptr);
        parts.finish();
        return true;
    }
    auto const isFlat = [&](int i) { return parts.isFlat(at(i), at(i + 1), at(i + 2)); };
    // If one triangle has no area, the diagonal is an edge of the figure.
    unsigned int const hidden = isFlat(start) || isFlat(start + 2) ? 0u : Triangle3D::HIDDEN_EDGE_2_0;
    Object3D* previous = this;
    for (int i : {start, start + 2}) {
        Triangle3D* const piece = parts.add(at(i), at(i + 1), at(i + 2), hidden, *previous);
        if (!piece)
            continue;
        if (triangles)
            triangles->add(piece);
        previous = piece;
    }
    parts.finish();
    return true;
}

/// Moves the corners on until the first three face along `outward`. The plane goes through them, and a dent or a doubled corner there would
/// make it face inwards.
static void beginOutward(std::array<Vertex3D*, 4>& corners, Point3D const& outward)
{
    for (int i = 0; i < 4; ++i) {
        Point3D normal;
        if (Plane3D::calculateNormal(corners[0]->world, corners[1]->world, corners[2]->world, normal)
            && Point3D::dotProduct(normal, outward) >= 0)
            return;
        std::rotate(corners.begin(), corners.begin() + 1, corners.end());
    }
}

Element3D* Quadrangle3D::extrude(Point3D const& direction, bool sidesWithoutPen)
{
    Element3D& solid = Prism3D::createSolid(*this);
    Prism3D const prism(*this, direction);
    std::array base{&prism.base(0), &prism.base(1), &prism.base(2), &prism.base(3)};
    beginOutward(base, direction * -1);
    std::array above{&prism.top(0), &prism.top(3), &prism.top(2), &prism.top(1)};
    beginOutward(above, direction);
    Quadrangle3D* const top = scene().factory().createQuadrangle(*above[0], *above[1], *above[2], *above[3], style(), 0);
    *plane() = Plane3D(*base[0], *base[1], *base[2]);
    m_fourth = base[3];
    solid.addObject(*this);
    solid.addObject(*top);
    prism.addSides(solid, sidesWithoutPen);
    return &solid;
}

}
