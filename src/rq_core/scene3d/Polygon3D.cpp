/*
 * Makes polygons from points, ellipses and pies, and draws, tests, splits and extrudes them.
 * Corners enter through addVertices(), which holds pointers to them and creates the plane as soon
 * as they yield a normal; extrude() can't work without that plane. The two ways to turn a polygon
 * into something else treat it differently: decompose() deletes it after its pieces are in place,
 * while extrude() keeps it as the base of the new solid.
 */
#include "rq_core/scene3d/Polygon3D.h"

#include "rq_core/iface/SharedRecords.h"
#include "rq_core/iface/UQVect.h"
#include "rq_core/scene3d/ComplexObject3D.h"
#include "rq_core/scene3d/Factory3D.h"
#include "rq_core/scene3d/Pieces3D.h"
#include "rq_core/scene3d/Prism3D.h"
#include "rq_core/scene3d/Scene3D.h"
#include "rq_core/scene3d/Triangle3D.h"
#include "rq_core/scene3d/shapes.h"
#include "rq_core/util/Geometry.h"
#include "rq_core/util/Math.h"
#include "rq_core/util/Truncate.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace qel {

Polygon3D* Factory3D::createPolygon(Style3D& style)
{
    return make<Polygon3D>(style);
}

Polygon3D* Factory3D::createPolygon(Point3D const* points, int count, Style3D& style)
{
    Polygon3D* const polygon = createPolygon(style);
    for (int i = 0; i < count; ++i)
        polygon->addVertex(*m_vertexList.addVertex(points[i]));
    return polygon;
}

Polygon3D* Factory3D::createPolygon(Vertex3D* vertices, int count, Style3D& style)
{
    Polygon3D* const polygon = createPolygon(style);
    // The polygon refers to the elements of this array themselves, so they must outlive it.
    polygon->addVertices(vertices, count);
    return polygon;
}

static Point3D onEllipse(Point3D const& centre, PlaneAxes const& axes, float radius1, float radius2, float direction)
{
    // A negative radius gives the same ellipse as a positive one.
    radius1 = std::abs(radius1);
    radius2 = std::abs(radius2);
    float const angle = Geometry::ellipseAngle(radius1, radius2, direction);
    return moved(centre, axes, radius1 * Math::cos(angle), radius2 * Math::sin(angle));
}

/// The angles of the corners grow from 0 on, or fall from a whole turn on.
static Polygon3D* createEllipse(Factory3D& factory, char const* maker, PlaneAxes const& axes, Point3D const& centre, float radius1,
    float radius2, bool fallingAngles, Style3D& style, int segments)
{
    if (radius1 == 0 || radius2 == 0)
        refuseZero(maker, "radius");
    Polygon3D* const ellipse = factory.createPolygon(style);
    for (int i = 0; i < segments; ++i) {
        // With 4 segments the angles are 0, 90, 180, 270 degrees, or 360, 270, 180, 90 when they
        // fall. Both start at the same place, and the first corner isn't repeated at the end.
        auto const step = static_cast<float>(fallingAngles ? segments - i : i);
        float const direction = step * Math::TWO_PI / static_cast<float>(segments);
        ellipse->addVertex(*factory.vertexList().addVertex(onEllipse(centre, axes, radius1, radius2, direction)));
    }
    return ellipse;
}

Polygon3D* Factory3D::createXYCircle(Point3D const& centre, float radius, float facing, Style3D& style, int segments)
{
    // Only the sign of `facing` matters, and 0 counts as negative.
    return createEllipse(*this, "createXYCircle", XY_AXES, centre, radius, radius, facing > 0, style, segments);
}

Polygon3D* Factory3D::createXZCircle(Point3D const& centre, float radius, float facing, Style3D& style, int segments)
{
    return createEllipse(*this, "createXZCircle", XZ_AXES, centre, radius, radius, facing > 0, style, segments);
}

Polygon3D* Factory3D::createYZCircle(Point3D const& centre, float radius, float facing, Style3D& style, int segments)
{
    return createEllipse(*this, "createYZCircle", YZ_AXES, centre, radius, radius, facing > 0, style, segments);
}

Polygon3D* Factory3D::createXYEllipse(Point3D const& centre, float radius1, float radius2, float facing, Style3D& style, int segments)
{
    return createEllipse(*this, "createXYEllipse", XY_AXES, centre, radius1, radius2, facing > 0, style, segments);
}

Polygon3D* Factory3D::createXZEllipse(Point3D const& centre, float radius1, float radius2, float facing, Style3D& style, int segments)
{
    return createEllipse(*this, "createXZEllipse", XZ_AXES, centre, radius1, radius2, facing > 0, style, segments);
}

Polygon3D* Factory3D::createYZEllipse(Point3D const& centre, float radius1, float radius2, float facing, Style3D& style, int segments)
{
    // `< 0` on purpose: ellipses in YZ face to the other side than circles, see Factory3D.h.
    return createEllipse(*this, "createYZEllipse", YZ_AXES, centre, radius1, radius2, facing < 0, style, segments);
}

static Polygon3D* createPie(Factory3D& factory, char const* maker, PlaneAxes const& axes, Point3D const& centre, float radius1,
    float radius2, float start, float sweep, float facing, Style3D& style, int segments)
{
    if (radius1 == 0 || radius2 == 0)
        refuseZero(maker, "radius");
    start = std::fmod(start, Math::TWO_PI); // after many turns a float would have no precision left for the steps
    // More than a whole turn would lay the outline over itself.
    sweep = std::clamp(sweep, -Math::TWO_PI, Math::TWO_PI);
    if (facing > 0 ? sweep > 0 : sweep < 0) {
        // Begin the same arc at its other end.
        start += sweep;
        // With facing 1, start 0 and sweep pi/2, the arc now starts at pi/2 and sweeps -pi/2: the
        // same quarter, but with falling angles.
        sweep = -sweep;
    }
    Polygon3D* const pie = factory.createPolygon(style);
    pie->addVertex(*factory.vertexList().addVertex(centre));
    // `segments` is meant for a whole turn. With 32 of them a quarter gets 8 steps, which makes 9
    // corners on the arc besides the centre. The minimum of 2 keeps at least three corners on a
    // narrow arc.
    int const steps = std::max(truncateTo<int>(Math::ceil(static_cast<float>(segments) * std::abs(sweep) / Math::TWO_PI)), 2);
    for (int i = 0; i <= steps; ++i) {
        float const direction = static_cast<float>(i) * sweep / static_cast<float>(steps) + start;
        pie->addVertex(*factory.vertexList().addVertex(onEllipse(centre, axes, radius1, radius2, direction)));
    }
    return pie;
}

Polygon3D* Factory3D::createXYPie(
    Point3D const& centre, float radius1, float radius2, float start, float sweep, float facing, Style3D& style, int segments)
{
    return createPie(*this, "createXYPie", XY_AXES, centre, radius1, radius2, start, sweep, facing, style, segments);
}

Polygon3D* Factory3D::createXZPie(
    Point3D const& centre, float radius1, float radius2, float start, float sweep, float facing, Style3D& style, int segments)
{
    return createPie(*this, "createXZPie", XZ_AXES, centre, radius1, radius2, start, sweep, facing, style, segments);
}

Polygon3D* Factory3D::createYZPie(
    Point3D const& centre, float radius1, float radius2, float start, float sweep, float facing, Style3D& style, int segments)
{
    return createPie(*this, "createYZPie", YZ_AXES, centre, radius1, radius2, start, sweep, facing, style, segments);
}

void Polygon3D::addVertex(Vertex3D& vertex)
{
    addVertices(&vertex, 1);
}

void Polygon3D::addVertices(Vertex3D* vertices, int count)
{
    m_vertices.insureCapacity(m_vertices.size() + count);
    for (int i = 0; i < count; ++i)
        m_vertices.add(&vertices[i]);

    // One try is made for each call, with the first and the last two corners. If (0,0), (1,0),
    // (2,0) are added singly there is no plane yet; adding (2,1) then gives one. A plane that
    // exists is left alone.
    int const total = m_vertices.size();
    if (plane() || total < 3)
        return;
    Vertex3D& first = vertexAt(0);
    Vertex3D& beforeLast = vertexAt(total - 2);
    Vertex3D& last = vertexAt(total - 1);
    Point3D normal;
    // A coordinate that is not a number passes calculateNormal(), because its length doesn't equal
    // 0. Without isFinite() it would end up in the plane.
    if (Point3D::calculateNormal(first.world, beforeLast.world, last.world, normal) && normal.isFinite())
        createPlane(first, beforeLast, last);
}

void Polygon3D::render(TransformStack const* stack, UQVect& vect, UQText&)
{
    // Up to 64 corners need no heap. Beyond that `points` refers to `many`, which has to live
    // until polygon() has been called.
    GDIPOINTtag few[64];
    std::vector<GDIPOINTtag> many;
    GDIPOINTtag* points = few;
    auto const room = static_cast<std::size_t>(vertexCount());
    if (room > std::size(few)) {
        many.resize(room);
        points = many.data();
    }
    auto const count = static_cast<unsigned int>(devicePoints(stack, points));
    vect.polygon(points, count, style().pen(litColor, specularColor), style().brush(litColor, specularColor), nullptr);
}

String const& Polygon3D::toString(bool aligned) const
{
    String& text = getToStringBuf().append("Polygon3D");
    for (int i = 0, count = vertexCount(); i < count; ++i) {
        if (i > 0)
            text.append("->");
        Vertex3D const& vertex = vertexAt(i);
        (aligned ? vertex.aligned : vertex.world).toString(text);
        if (i % 4 == 3)
            text.append("\n");
    }
    return text.append("\n");
}

bool Polygon3D::pointInPolygon(Point2Dtag const& point, ArrayList<Point2Dtag> const& outline)
{
    if (outline.size() < 1)
        return false;
    bool isInside = false;
    // Starting with the last corner includes the edge that closes the outline. An empty outline
    // has none, hence the return above.
    Point2Dtag const* previous = outline.end() - 1;
    for (Point2Dtag const& corner : outline) {
        // Counts the edges to the right of the point; an odd number means inside. In the square
        // from (0,0) to (4,4) the point (1,1) has only the edge at x = 4 on its right. An end at
        // exactly the height of the point counts as below, so a corner isn't counted twice, and
        // level edges are skipped, which keeps the divisor from being 0.
        if ((corner.y > point.y) != (previous->y > point.y)
            && point.x < (previous->x - corner.x) * (point.y - corner.y) / (previous->y - corner.y) + corner.x)
            isInside = !isInside;
        previous = &corner;
    }
    return isInside;
}

bool Polygon3D::containsOtherVertices(Vertex3D const& a, Vertex3D const& b, Vertex3D const& c) const
{
    // Corners are excluded by address. Another vertex at the same place as a corner doesn't count
    // either, since inTriangle() is false there.
    return std::any_of(m_vertices.begin(), m_vertices.end(), [&](Vertex3D const* vertex) {
        return vertex != &a && vertex != &b && vertex != &c && vertex->world.inTriangle(a.world, b.world, c.world);
    });
}

bool Polygon3D::decompose(ArrayList<Triangle3D*>* triangles)
{
    Pieces3D const parts(*this);
    parts.addInside(m_vertices, triangles, nullptr);
    // This deletes the polygon itself, so no member may be touched afterwards.
    parts.finish();
    return true;
}

void Polygon3D::decompose(ArrayList<Triangle3D*>& triangles, ArrayList<Figure3D*>& lines)
{
    Pieces3D const parts(*this);
    // Unlike the other overload, this one keeps parts without width, as lines.
    parts.addInside(m_vertices, &triangles, &lines);
    parts.finish();
}

Element3D* Polygon3D::extrude(Point3D const& direction, bool sidesWithoutPen)
{
    Element3D& solid = Prism3D::createSolid(*this);
    auto const isThere = [](Vertex3D const* vertex) { return vertex->world.isFinite(); };
    if (!plane() || std::count_if(m_vertices.begin(), m_vertices.end(), isThere) < 3)
        throwWithoutPlane();
    // Backwards, so that a removal doesn't shift corners that are still to be checked.
    for (int i = vertexCount(); i-- > 0;) {
        if (!isThere(&vertexAt(i)))
            m_vertices.remove(i); // a missing value would tear the solid open
    }
    Prism3D const prism(*this, direction);
    // The first corner keeps its place: 0, 1, 2, 3 becomes 0, 3, 2, 1.
    if (prism.isReversed())
        std::reverse(m_vertices.begin() + 1, m_vertices.end());

    // The planes of base and top go through the same corners. The base gets its plane anew: the figure may have been turned since, and the
    // plane may face inwards.
    auto const above = [&](Vertex3D* corner) -> Vertex3D& { return prism.top(m_vertices.indexOf(corner)); };
    plane()->calculateWorldNormal();
    // The solid lies on the side that `direction` points to, so the base has to face away from it.
    // A normal of (0,0,1) with the direction (0,0,5) gives 5, and swapping two corners turns the
    // normal to (0,0,-1).
    if (Point3D::dotProduct(plane()->normal.world, direction) > 0)
        *plane() = Plane3D(*plane()->p0, *plane()->p2, *plane()->p1);
    Polygon3D* const top = scene().factory().createPolygon(style());
    // Swapping the corners makes the top face opposite to the base. The plane is set before any
    // corner is added, since addVertices() would otherwise choose one itself.
    top->createPlane(above(plane()->p0), above(plane()->p2), above(plane()->p1));
    // Runs against the order of the base: for 4 corners it asks for 4, 3, 2, 1, so top() has to
    // accept `count` as an index.
    for (int i = 0, count = vertexCount(); i < count; ++i)
        top->addVertex(prism.top(count - i));

    // From here on the polygon belongs to the solid, which the caller gets back in its place.
    solid.addObject(*this);
    prism.addSides(solid, sidesWithoutPen);
    solid.addObject(*top);
    return &solid;
}

// extrude() depends on this not returning, because it uses plane() right after the check.
void Polygon3D::throwWithoutPlane() const
{
    String message("Polygon has no normal vector");
    for (int i = 0, count = vertexCount(); i < count; ++i) {
        Point3D const& point = vertexAt(i).world;
        message.append(i > 0 ? ", (" : "(").appendDouble(point.x).append(",").appendDouble(point.y).append(",");
        message.appendDouble(point.z).append(")");
    }
    throw Exception(ERR_FAILED, message);
}

}
