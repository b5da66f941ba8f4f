#include "rq_core/scene3d/triangulation.h"

#include "rq_core/scene3d/Polygon3D.h"
#include "rq_core/scene3d/VertexList3D.h"

#include <algorithm>
#include <cmath>
#include <tuple>

namespace qel {

namespace {

constexpr int NONE = -1;

using Vertices = std::vector<Vertex3D*>;

/// Points of an outline that are closer than this are one. The larger it is, the farther rounding moves them.
float toleranceOf(Vertices const& outline)
{
    float farthest = 0;
    for (Vertex3D const* vertex : outline)
        farthest = std::max(farthest, vertex->world.vectorLength());
    return std::max(0.001f, farthest * 0.000002f);
}

/// Whether a point lies on the edge from `a` to `b`, but at neither end.
bool liesOn(Vertex3D const& a, Vertex3D const& b, Point3D const& point, float tolerance)
{
    Point3D const along = b.world - a.world;
    float const part = Point3D::dotProduct(point - a.world, along) / Point3D::dotProduct(along, along);
    auto const isAt = [&](Point3D const& place) { return point.distanceToPoint(place) <= tolerance; };
    return part > 0 && part < 1 && isAt(a.world + along * part) && !isAt(a.world) && !isAt(b.world);
}

/// The outline with a vertex wherever two edges meet. Both go through it.
Vertices withCrossings(Vertices const& outline, float tolerance, VertexList3D& vertices)
{
    struct Crossing {
        std::size_t edge;
        float distance; ///< from the start of the edge
        Vertex3D* vertex;
    };
    std::vector<Crossing> crossings;
    std::size_t const count = outline.size();
    auto const add = [&](std::size_t edge, Vertex3D& vertex) {
        crossings.push_back({edge, outline[edge]->world.distanceToPoint(vertex.world), &vertex});
    };
    for (std::size_t i = 0; i < count; ++i) {
        Vertex3D& a = *outline[i];
        Vertex3D const& b = *outline[(i + 1) % count];
        for (std::size_t j = i + 1; j < count; ++j) {
            Vertex3D& c = *outline[j];
            Vertex3D const& d = *outline[(j + 1) % count];
            Point3D onAB;
            Point3D onCD;
            if (liesOn(a, b, c.world, tolerance))
                add(i, c);
            else if (liesOn(c, d, a.world, tolerance))
                add(j, a);
            else if (Point3D::closestPointOfApproach(a.world, b.world, c.world, d.world, onAB, onCD)
                && onAB.distanceToPoint(onCD) <= tolerance && liesOn(a, b, onAB, tolerance) && liesOn(c, d, onAB, tolerance)) {
                Vertex3D& crossing = *vertices.addVertex(onAB);
                add(i, crossing);
                add(j, crossing);
            }
        }
    }
    std::sort(crossings.begin(), crossings.end(),
        [](Crossing const& a, Crossing const& b) { return std::tie(a.edge, a.distance) < std::tie(b.edge, b.distance); });

    Vertices result;
    auto next = crossings.begin();
    for (std::size_t i = 0; i < count; ++i) {
        result.push_back(outline[i]);
        for (; next != crossings.end() && next->edge == i; ++next)
            result.push_back(next->vertex);
    }
    return result;
}

using Projection = void (*)(Point3D const&, Point2Dtag&);

/// The view along the axis that the outline faces most.
Projection projectionOf(Vertices const& outline)
{
    // An outline that crosses itself may face both ways alike, so only the sizes count.
    Point3D sizes;
    for (std::size_t i = 1; i + 1 < outline.size(); ++i) {
        Point3D const& first = outline[0]->world;
        Point3D const part = Point3D::crossProduct(outline[i]->world - first, outline[i + 1]->world - first);
        sizes += {std::abs(part.x), std::abs(part.y), std::abs(part.z)};
    }
    if (sizes.z >= sizes.x && sizes.z >= sizes.y)
        return projectZ;
    return sizes.y >= sizes.x ? projectY : projectX;
}

/// Whether the way from `a` to `c` hardly changes without `b`.
bool isFlat(Vertex3D const& a, Vertex3D const& b, Vertex3D const& c)
{
    Point3D const across = c.world - a.world;
    return Point3D::crossProduct(b.world - a.world, across).vectorLength() <= 0.0001f * Point3D::dotProduct(across, across);
}

/// Whether a point lies in a triangle or on its border.
bool reaches(Point2Dtag const& a, Point2Dtag const& b, Point2Dtag const& c, Point2Dtag const& point)
{
    // Twice the area, which is negative for one sense of rotation. Thin triangles need the precision.
    auto const area = [](Point2Dtag const& p, Point2Dtag const& q, Point2Dtag const& r) {
        return (double{q.x} - p.x) * (double{r.y} - p.y) - (double{q.y} - p.y) * (double{r.x} - p.x);
    };
    double const whole = area(a, b, c);
    return std::min({area(a, b, point) / whole, area(b, c, point) / whole, area(c, a, point) / whole}) >= -0.0001;
}

/// The outline of one area. It loses corner after corner, most of them with a triangle.
class Loop {
public:
    Loop(Projection project, float tolerance)
        : m_project(project)
        , m_tolerance(tolerance)
    {
    }

    void add(Vertex3D& vertex);
    /// Gives the part that begins at a vertex to another loop, and keeps that vertex. False when it isn't here.
    bool split(Vertex3D& vertex, Loop& part);
    void cutUp(std::vector<OutlineTriangle>& triangles);

private:
    int count() const { return m_vertices.size(); }
    int before(int i) const { return i > 0 ? i - 1 : count() - 1; }
    int after(int i) const { return i + 1 < count() ? i + 1 : 0; }
    bool isFlat(int i) const { return qel::isFlat(*m_vertices[before(i)], *m_vertices[i], *m_vertices[after(i)]); }
    bool isEar(int i) const;
    int findCorner() const;

    Projection m_project;
    float m_tolerance;
    ArrayList<Vertex3D*> m_vertices;
    ArrayList<Point2Dtag> m_points; ///< the same, flat
    ArrayList<bool> m_isCut;        ///< whether the edge from a corner to the next one isn't part of the outline
};

void Loop::add(Vertex3D& vertex)
{
    Point2Dtag point;
    m_project(vertex.world, point);
    m_vertices.add(&vertex);
    m_points.add(point);
    m_isCut.add(false);
}

bool Loop::split(Vertex3D& vertex, Loop& part)
{
    int const start = m_vertices.indexOf(&vertex);
    if (start == NONE)
        return false;
    part.add(vertex);
    while (count() > start + 1) {
        part.add(*m_vertices.remove(start + 1));
        m_points.remove(start + 1);
        m_isCut.remove(start + 1);
    }
    return true;
}

/// Whether the triangle at a corner lies inside and holds no other corner.
bool Loop::isEar(int i) const
{
    Vertex3D const& a = *m_vertices[before(i)];
    Vertex3D const& b = *m_vertices[i];
    Vertex3D const& c = *m_vertices[after(i)];
    Point2Dtag middle;
    m_project((a.world + c.world) / 2, middle);
    if (!Polygon3D::pointInPolygon(middle, m_points))
        return false;
    for (int j = 0; j < count(); ++j) {
        auto const isAway = [&](Vertex3D const& corner) { return m_vertices[j]->world.distanceToPoint(corner.world) > m_tolerance; };
        if (reaches(m_points[before(i)], m_points[i], m_points[after(i)], m_points[j]) && isAway(a) && isAway(b) && isAway(c))
            return false;
    }
    return true;
}

/// The corner to take off next.
int Loop::findCorner() const
{
    int lastResort = NONE;
    for (int i = 0; i < count(); ++i) {
        if (!isFlat(i)) {
            if (isEar(i))
                return i;
        } else if (m_isCut[before(i)] == m_isCut[i]) {
            return i;
        } else {
            lastResort = i; // a cut and a part of the outline would become one edge
        }
    }
    // The middles of the last triangle's edges lie on its outline, so they don't tell.
    return lastResort == NONE && count() == 3 ? 0 : lastResort;
}

void Loop::cutUp(std::vector<OutlineTriangle>& triangles)
{
    while (count() >= 3) {
        int const corner = findCorner();
        if (corner == NONE)
            return;
        int const previous = before(corner);
        int const next = after(corner);
        Vertex3D* const a = m_vertices[previous];
        Vertex3D* const b = m_vertices[corner];
        Vertex3D* const c = m_vertices[next];
        if (!isFlat(corner)) {
            bool const closesWithCut = count() > 3 || m_isCut[next];
            triangles.push_back({{a, b, c}, m_isCut[previous] * 1u | m_isCut[corner] * 2u | closesWithCut * 4u});
            m_isCut[previous] = true;
        } else if (b->world.distanceToPoint(c->world) > b->world.distanceToPoint(a->world)) {
            m_isCut[previous] = m_isCut[corner]; // the longer part tells what the new edge is
        }
        m_vertices.remove(corner);
        m_points.remove(corner);
        m_isCut.remove(corner);
    }
}

}

std::vector<OutlineTriangle> triangulate(ArrayList<Vertex3D*> const& outline, VertexList3D& vertices)
{
    Vertices corners(outline.begin(), outline.end());
    float const tolerance = toleranceOf(corners);
    corners = withCrossings(corners, tolerance, vertices);
    Projection const project = projectionOf(corners);
    std::vector<OutlineTriangle> triangles;
    Loop rest(project, tolerance);
    for (Vertex3D* corner : corners) {
        // Back at a vertex, the outline has gone round an area.
        Loop closed(project, tolerance);
        if (rest.split(*corner, closed))
            closed.cutUp(triangles);
        else
            rest.add(*corner);
    }
    rest.cutUp(triangles);
    return triangles;
}

}
