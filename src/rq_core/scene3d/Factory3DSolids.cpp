/*
 * Builds solids from flat faces and gathers them in an Element3D. Spheres and cuboids place their
 * own vertices and list their faces; cylinders and pies make a flat base that raise() extrudes;
 * frustums make one or two cuts in fillFrustum() and join them or a tip with crosslink(). The
 * order of its corners decides from which side a face is seen, so reversing the arguments of an
 * addFace() call turns that face over. Sizes that must not be 0 are checked before the first
 * object is made, because new objects join the scene's root group at once.
 */
#include "rq_core/iface/SharedRecords.h"
#include "rq_core/scene3d/ComplexObject3D.h"
#include "rq_core/scene3d/Factory3D.h"
#include "rq_core/scene3d/Polygon3D.h"
#include "rq_core/scene3d/Quadrangle3D.h"
#include "rq_core/scene3d/Scene3D.h"
#include "rq_core/scene3d/shapes.h"
#include "rq_core/util/Math.h"

#include <algorithm>
#include <climits>
#include <cmath>

namespace qel {

void Factory3D::crosslink(Element3D& element, Figure3D& figure, Vertex3D& apex, bool flip, Style3D& style)
{
    int const count = figure.vertexCount();
    for (int i = 0; i < count; ++i) {
        Vertex3D& a = figure.vertexAt(i);
        // The remainder closes the outline: after the last corner comes the first again.
        Vertex3D& b = figure.vertexAt((i + 1) % count);
        // Exchanging `a` and `b` reverses the order of the corners, which is all that `flip` has
        // to do.
        addFace(element, flip ? b : a, apex, flip ? a : b, style);
    }
}

void Factory3D::crosslink(Element3D& element, Figure3D& first, Figure3D& second, bool flip, Style3D& style)
{
    int const count = first.vertexCount();
    for (int i = 0; i < count; ++i) {
        Vertex3D& a1 = first.vertexAt(i);
        Vertex3D& a2 = first.vertexAt((i + 1) % count);
        // The second figure runs the other way round, so its index falls while `i` rises. With 4
        // corners, 0, 1, 2, 3 of the first meet 0, 3, 2, 1 of the second. The remainder is needed
        // for i = 0 only, where count - i would be one past the end.
        Vertex3D& b1 = second.vertexAt((count - i) % count);
        Vertex3D& b2 = second.vertexAt(count - i - 1);
        if (flip)
            addFace(element, a2, b2, b1, a1, style);
        else
            addFace(element, a1, b1, b2, a2, style);
    }
}

Element3D* Factory3D::createSphere(Point3D const& centre, float radius, Style3D& style, int segments)
{
    if (radius == 0)
        refuseZero("createSphere", "radius");
    radius = std::abs(radius);
    // 8 segments give 3 rings and 3 * 8 + 2 = 26 vertices; 4 segments give a single ring and 6
    // vertices. Fewer than 4 give no ring.
    int const rings = std::max(segments / 2 - 1, 0); // of vertices, between the poles
    // The product is taken as long long because it can exceed an int: 100000 segments would need
    // about 5 billion vertices. The check comes before createElement(), so that a refused sphere
    // leaves nothing in the scene.
    long long const count = 1LL * rings * segments + 2;
    if (count > INT_MAX)
        throw Exception(ERR_INVALID_ARGUMENT, "Factory3D::createSphere: too many segments");
    Element3D* const sphere = createElement();
    Vertex3D* const vertices = m_vertexList.addVertices(static_cast<int>(count));
    Vertex3D& top = vertices[0];
    Vertex3D& bottom = vertices[1];
    top.world = moved(centre, &Point3D::y, radius);
    bottom.world = moved(centre, &Point3D::y, -radius);
    // The poles take the first two places, hence the 2. Adding `segments` before the remainder
    // lets callers pass i - 1 for i = 0, which gives the last vertex of the ring.
    auto const at = [&](int ring, int i) -> Vertex3D& { return vertices[2 + ring * segments + (i + segments) % segments]; };
    for (int ring = 0; ring < rings; ++ring) {
        // Rings divide the half turn between the poles evenly. With 3 rings the latitudes are 45,
        // 0 and -45 degrees, in radians here; the poles themselves are never reached, so no ring
        // shrinks to a point.
        float const latitude = Math::HALF_PI - static_cast<float>(ring + 1) * Math::PI / static_cast<float>(rings + 1);
        float const ringRadius = radius * Math::cos(latitude);
        Point3D const ringCentre = moved(centre, &Point3D::y, radius * Math::sin(latitude));
        for (int i = 0; i < segments; ++i) {
            float const angle = static_cast<float>(i) * Math::TWO_PI / static_cast<float>(segments);
            at(ring, i).world = moved(ringCentre, XZ_AXES, ringRadius * Math::cos(angle), ringRadius * Math::sin(angle));
        }
    }
    // Without a ring, at() would reach past the two poles, so the faces must not be made.
    if (rings == 0)
        return sphere;
    // Each edge between two faces is run through in opposite directions by them, here and in the
    // two loops below. That keeps all faces turned to the same side of the surface.
    for (int i = 0; i < segments; ++i)
        addFace(*sphere, at(0, i - 1), top, at(0, i), style);
    for (int ring = 0; ring + 1 < rings; ++ring) {
        for (int i = 0; i < segments; ++i)
            addFace(*sphere, at(ring, i - 1), at(ring, i), at(ring + 1, i), at(ring + 1, i - 1), style);
    }
    for (int i = 0; i < segments; ++i)
        addFace(*sphere, at(rings - 1, i - 1), at(rings - 1, i), bottom, style);
    return sphere;
}

Element3D* Factory3D::createCuboid(Point3D const& corner, float dx, float dy, float dz, Style3D& style)
{
    if ((dx != 0) + (dy != 0) + (dz != 0) < 2)
        throw Exception(ERR_INVALID_ARGUMENT, "Factory3D::createCuboid: Must have at least two nonzero dimensions");
    Element3D* const cuboid = createElement();
    // Sorting makes the order of the corners independent of the signs: corner.x = 5 and dx = -2
    // give x0 = 3 and x1 = 5. The braces matter too: they choose the minmax() that returns values,
    // while the one with two arguments would return a reference to the temporary sum.
    auto const [x0, x1] = std::minmax({corner.x, corner.x + dx});
    auto const [y0, y1] = std::minmax({corner.y, corner.y + dy});
    auto const [z0, z1] = std::minmax({corner.z, corner.z + dz});
    if (dx != 0 && dy != 0 && dz != 0) {
        Vertex3D* const c = m_vertexList.addVertices(8);
        Point3D const corners[]
            = {{x0, y0, z0}, {x0, y1, z0}, {x1, y1, z0}, {x1, y0, z0}, {x0, y0, z1}, {x0, y1, z1}, {x1, y1, z1}, {x1, y0, z1}};
        for (int i = 0; i < 8; ++i)
            c[i].world = corners[i];
        // Indices into `corners`, where 0 to 3 go round the side at z0 and 4 to 7 repeat them at
        // z1. Neighbouring faces run through their common edge in opposite directions, as 0, 1 in
        // the first and 1, 0 in the fifth. Keep that when changing a row, or one face will show
        // its inside.
        static constexpr int FACES[][4] = {{0, 1, 2, 3}, {4, 7, 6, 5}, {0, 3, 7, 4}, {1, 5, 6, 2}, {0, 4, 5, 1}, {3, 2, 6, 7}};
        for (auto const& face : FACES)
            addFace(*cuboid, c[face[0]], c[face[1]], c[face[2]], c[face[3]], style);
        return cuboid;
    }
    // A rectangle, seen from both sides.
    Vertex3D* const c = m_vertexList.addVertices(4);
    // Corners 0 and 2 lie opposite each other, and 1 and 3 each take one of the two axes that have
    // a size. With dx = 0 they go along y and z, with dy = 0 along z and x, with dz = 0 along y
    // and x.
    c[0].world = {x0, y0, z0};
    c[1].world = dy != 0 ? Point3D{x0, y1, z0} : Point3D{x0, y0, z1};
    c[2].world = {x1, y1, z1};
    c[3].world = dx != 0 ? Point3D{x1, y0, z0} : Point3D{x0, y0, z1};
    addFace(*cuboid, c[0], c[1], c[2], c[3], style);
    // The same four vertices in reverse order make the other side.
    addFace(*cuboid, c[0], c[3], c[2], c[1], style);
    return cuboid;
}

using EllipseMaker = Polygon3D* (Factory3D::*)(Point3D const&, float, float, float, Style3D&, int);
using PieMaker = Polygon3D* (Factory3D::*)(Point3D const&, float, float, float, float, float, Style3D&, int);
using RectangleMaker = Quadrangle3D* (Factory3D::*)(Point3D const&, float, float, float, Style3D&);

/// The solid above a base. It is empty when the base has no plane, as that of a tiny slice.
static Element3D* raise(Figure3D& base, float Point3D::* axis, float height)
{
    if (base.plane())
        return base.extrude(moved(Point3D(), axis, height), true);
    Element3D* const solid = base.scene().factory().createElement();
    // The base has to leave its group before it is deleted, or the group would keep a pointer to
    // freed memory. Callers must use only the returned element afterwards.
    base.parent()->removeObject(base);
    delete &base;
    return solid;
}

Element3D* Factory3D::createXCylinder(Point3D const& centre, float radius1, float radius2, float height, Style3D& style, int segments)
{
    if (height == 0)
        refuseZero("createXCylinder", "height");
    // The negated height ties the facing of the base to the direction of the extrusion: a height
    // of 10 asks for a facing of -10, and a height of -10 for 10. The other cylinders and the pies
    // do the same.
    return raise(*createYZEllipse(centre, radius1, radius2, -height, style, segments), &Point3D::x, height);
}

Element3D* Factory3D::createYCylinder(Point3D const& centre, float radius1, float radius2, float height, Style3D& style, int segments)
{
    if (height == 0)
        refuseZero("createYCylinder", "height");
    return raise(*createXZEllipse(centre, radius1, radius2, -height, style, segments), &Point3D::y, height);
}

Element3D* Factory3D::createZCylinder(Point3D const& centre, float radius1, float radius2, float height, Style3D& style, int segments)
{
    if (height == 0)
        refuseZero("createZCylinder", "height");
    return raise(*createXYEllipse(centre, radius1, radius2, -height, style, segments), &Point3D::z, height);
}

// Shares the checks and the extrusion among the three pies. `makeBase` must make its figure in the
// plane across `axis`, since raise() moves it along that axis.
static Element3D* createPieSolid(Factory3D& factory, char const* maker, PieMaker makeBase, float Point3D::* axis, Point3D const& centre,
    float radius1, float radius2, float height, float start, float sweep, Style3D& style, int segments)
{
    if (height == 0)
        refuseZero(maker, "height");
    if (sweep == 0)
        refuseZero(maker, "sweep angle");
    return raise(*(factory.*makeBase)(centre, radius1, radius2, start, sweep, -height, style, segments), axis, height);
}

Element3D* Factory3D::createXPie(
    Point3D const& centre, float radius1, float radius2, float height, float start, float sweep, Style3D& style, int segments)
{
    return createPieSolid(
        *this, "createXPie", &Factory3D::createYZPie, &Point3D::x, centre, radius1, radius2, height, start, sweep, style, segments);
}

Element3D* Factory3D::createYPie(
    Point3D const& centre, float radius1, float radius2, float height, float start, float sweep, Style3D& style, int segments)
{
    return createPieSolid(
        *this, "createYPie", &Factory3D::createXZPie, &Point3D::y, centre, radius1, radius2, height, start, sweep, style, segments);
}

Element3D* Factory3D::createZPie(
    Point3D const& centre, float radius1, float radius2, float height, float start, float sweep, Style3D& style, int segments)
{
    return createPieSolid(
        *this, "createZPie", &Factory3D::createXYPie, &Point3D::z, centre, radius1, radius2, height, start, sweep, style, segments);
}

/// The part of a pyramid or a cone between two cuts. `makeCut(distance, facing)` makes the figure at a distance from the base; a positive
/// `facing` turns it to the positive end of the axis.
template<typename MakeCut>
static void fillFrustum(
    Factory3D& factory, Element3D& frustum, Point3D const& tip, float from, float to, float apex, Style3D& sideStyle, MakeCut makeCut)
{
    // Distances are compared without their signs, so that a pyramid may also point to the negative
    // end. The negated comparison counts a `to` that is NaN as open as well.
    bool const isOpen = !(std::abs(to) > std::abs(from));
    bool const hasTip = std::abs(to) >= std::abs(apex);
    // Only the sign matters to the facings below. An open frustum can't use `to`, since to - from
    // may be 0 and would give no direction. For from = 0 and apex = 10, a `to` of 5 gives 5, a
    // `to` of 12 gives 10.
    float const height = (isOpen || hasTip ? apex : to) - from;
    Figure3D& first = *makeCut(from, -height);
    frustum.addObject(first);
    if (isOpen)
        return;
    if (hasTip) {
        factory.crosslink(frustum, first, *factory.vertexList().addVertex(tip), false, sideStyle);
        return;
    }
    // Facing the opposite way also gives the second cut the opposite order of corners, which
    // crosslink() requires.
    Figure3D& second = *makeCut(to, height);
    frustum.addObject(second);
    factory.crosslink(frustum, first, second, false, sideStyle);
}

static Element3D* createPyramidalFrustum(Factory3D& factory, char const* maker, RectangleMaker makeRectangle, float Point3D::* axis,
    PlaneAxes const& across, Point3D const& base, float size1, float size2, float from, float to, float apex, Style3D& style)
{
    if (size1 == 0 || size2 == 0)
        refuseZero(maker, "size");
    Element3D* const frustum = factory.createElement();
    // Sizes shrink evenly towards the tip: a size of 4 with an apex of 10 is 2 at distance 5, 0 at
    // 10 and negative beyond. A negative apex works alike, as both signs cancel: -5 / -10 is also
    // a half.
    auto const sizeAt = [&](float size, float distance) { return std::abs(size) * (apex - distance) / apex; };
    // A first cut at or beyond the tip leaves nothing to draw. `apex` is tested first because
    // sizeAt() divides by it.
    if (apex == 0 || sizeAt(size1, from) <= 0 || sizeAt(size2, from) <= 0)
        return frustum;
    fillFrustum(factory, *frustum, moved(base, axis, apex), from, to, apex, style, [&](float distance, float facing) {
        float const a = sizeAt(size1, distance);
        float const b = sizeAt(size2, distance);
        // Rectangles are given by a corner, so the cut is moved back by half of each size to
        // centre it on the axis.
        return (factory.*makeRectangle)(moved(moved(base, axis, distance), across, -a / 2, -b / 2), a, b, facing, style);
    });
    return frustum;
}

Element3D* Factory3D::createXPyramidalFrustum(
    Point3D const& base, float size1, float size2, float from, float to, float apex, Style3D& style)
{
    // YZ_AXES must name the axes in the order in which createYZRectangle() takes its sizes, or the
    // cuts would be off centre. The same holds for the pairs below.
    return createPyramidalFrustum(
        *this, "createXPyramidalFrustim", &Factory3D::createYZRectangle, &Point3D::x, YZ_AXES, base, size1, size2, from, to, apex, style);
}

Element3D* Factory3D::createYPyramidalFrustum(
    Point3D const& base, float size1, float size2, float from, float to, float apex, Style3D& style)
{
    return createPyramidalFrustum(
        *this, "createYPyramidalFrustim", &Factory3D::createXZRectangle, &Point3D::y, XZ_AXES, base, size1, size2, from, to, apex, style);
}

Element3D* Factory3D::createZPyramidalFrustum(
    Point3D const& base, float size1, float size2, float from, float to, float apex, Style3D& style)
{
    return createPyramidalFrustum(
        *this, "createZPyramidalFrustim", &Factory3D::createXYRectangle, &Point3D::z, XY_AXES, base, size1, size2, from, to, apex, style);
}

/// `facingSign` is 1 where the maker of ellipses turns them to the positive end of the axis for a positive facing, else -1.
static Element3D* createConicalFrustum(Factory3D& factory, char const* maker, EllipseMaker makeEllipse, float facingSign,
    float Point3D::* axis, Point3D const& base, float radius1, float radius2, float from, float to, float apex, Style3D& style,
    int segments)
{
    if (radius1 == 0 || radius2 == 0)
        refuseZero(maker, "radius");
    Element3D* const frustum = factory.createElement();
    if (apex == 0)
        return frustum;
    // The sides take the style from styleWithoutPen(), while the cuts keep the caller's `style`.
    fillFrustum(
        factory, *frustum, moved(base, axis, apex), from, to, apex, styleWithoutPen(factory, style), [&](float distance, float facing) {
            // A radius of 6 with an apex of 9 is 4 at distance 3.
            float const a = radius1 * (apex - distance) / apex;
            float const b = radius2 * (apex - distance) / apex;
            return (factory.*makeEllipse)(moved(base, axis, distance), a, b, facing * facingSign, style, segments);
        });
    return frustum;
}

Element3D* Factory3D::createXConicalFrustum(
    Point3D const& base, float radius1, float radius2, float from, float to, float apex, Style3D& style, int segments)
{
    return createConicalFrustum(*this, "createXConicalFrustum", &Factory3D::createYZEllipse, 1, &Point3D::x, base, radius1, radius2, from,
        to, apex, style, segments);
}

Element3D* Factory3D::createYConicalFrustum(
    Point3D const& base, float radius1, float radius2, float from, float to, float apex, Style3D& style, int segments)
{
    return createConicalFrustum(*this, "createYConicalFrustim", &Factory3D::createXZEllipse, 1, &Point3D::y, base, radius1, radius2, from,
        to, apex, style, segments);
}

Element3D* Factory3D::createZConicalFrustum(
    Point3D const& base, float radius1, float radius2, float from, float to, float apex, Style3D& style, int segments)
{
    // The sign is -1 for this axis alone, because XY ellipses turn the other way than XY
    // rectangles for the same facing. That is why the pyramid along z needs no sign.
    return createConicalFrustum(*this, "createZConicalFrustim", &Factory3D::createXYEllipse, -1, &Point3D::z, base, radius1, radius2, from,
        to, apex, style, segments);
}

}
