#include "scene3d/Triangulation3D.h"

#include "scene3d/Polygon3D.h"
#include "scene3d/VertexList3D.h"

#include <algorithm>
#include <cmath>
#include <tuple>

namespace qel {

namespace {

constexpr int NONE = -1;
/// Points that are closer than this are one.
constexpr float SAME_PLACE = 0.001f;

using Vertices = std::vector<Vertex3D*>;

bool isSamePlace(Vertex3D const& vertex, Point3D const& point)
{
    return vertex.world.distanceToPoint(point) <= SAME_PLACE;
}

/// Whether a point lies on the edge from `a` to `b`, but at neither end.
bool liesOn(Vertex3D const& a, Vertex3D const& b, Point3D const& point)
{
    Point3D const along = b.world - a.world;
    float const part = Point3D::dotProduct(point - a.world, along) / Point3D::dotProduct(along, along);
    return part > 0 && part < 1 && point.distanceToPoint(a.world + along * part) <= SAME_PLACE && !isSamePlace(a, point)
        && !isSamePlace(b, point);
}

/// The outline with a vertex wherever two edges meet. Both go through it.
Vertices withCrossings(Vertices const& outline, VertexList3D& vertices)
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
            if (liesOn(a, b, c.world))
                add(i, c);
            else if (liesOn(c, d, a.world))
                add(j, a);
            else if (Point3D::closestPointOfApproach(a.world, b.world, c.world, d.world, onAB, onCD)
                && onAB.distanceToPoint(onCD) <= SAME_PLACE && liesOn(a, b, onAB) && liesOn(c, d, onAB)) {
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

/// The view along the axis that the outline faces most.
auto projectionOf(Vertices const& outline)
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

}

Triangulation3D::Triangulation3D(ArrayList<Vertex3D*> const& outline, VertexList3D& vertices)
{
    Vertices const corners = withCrossings(Vertices(outline.begin(), outline.end()), vertices);
    m_project = projectionOf(corners);
    for (Vertex3D const* corner : corners)
        m_outline.add(project(corner->world));
    // Where the outline comes back to a vertex, it has gone round an area of its own.
    Loop loop;
    for (Vertex3D* corner : corners) {
        auto const start = std::find_if(loop.begin(), loop.end(), [&](Corner const& other) { return other.vertex == corner; });
        if (start == loop.end()) {
            loop.push_back({corner});
            continue;
        }
        Loop closed(start, loop.end());
        loop.erase(start + 1, loop.end());
        cutUp(closed);
    }
    cutUp(loop);
}

Point2Dtag Triangulation3D::project(Point3D const& point) const
{
    Point2Dtag flat;
    m_project(point, flat);
    return flat;
}

/// Whether a point lies in a triangle or on its border.
static bool reaches(Point2Dtag const& a, Point2Dtag const& b, Point2Dtag const& c, Point2Dtag const& point)
{
    // Twice the area, which is negative for one sense of rotation. Thin triangles need the precision.
    auto const area = [](Point2Dtag const& p, Point2Dtag const& q, Point2Dtag const& r) {
        return (double{q.x} - p.x) * (double{r.y} - p.y) - (double{q.y} - p.y) * (double{r.x} - p.x);
    };
    double const whole = area(a, b, c);
    return std::min({area(a, b, point) / whole, area(b, c, point) / whole, area(c, a, point) / whole}) >= -0.0001;
}

int Triangulation3D::findCorner(Loop const& loop, FlatOutline const& flatLoop) const
{
    int flat = NONE;
    int const count = static_cast<int>(loop.size());
    for (int i = 0; i < count; ++i) {
        int const previous = i > 0 ? i - 1 : count - 1;
        int const next = i + 1 < count ? i + 1 : 0;
        auto const at = [&](int j) -> Vertex3D const& { return *loop[static_cast<std::size_t>(j)].vertex; };
        if (isFlat(at(previous), at(i), at(next))) {
            // Between a cut and an old edge it waits: without it, one of them would look like the other.
            if (loop[static_cast<std::size_t>(previous)].isCut == loop[static_cast<std::size_t>(i)].isCut)
                return i;
            flat = i;
            continue;
        }
        Point2Dtag const middle = project((at(previous).world + at(next).world) / 2);
        if (!Polygon3D::pointInPolygon(middle, flatLoop) || !Polygon3D::pointInPolygon(middle, m_outline))
            continue;
        bool isFree = true;
        for (int j = 0; j < count && isFree; ++j) {
            isFree = j == previous || j == i || j == next || !reaches(flatLoop[previous], flatLoop[i], flatLoop[next], flatLoop[j])
                || isSamePlace(at(previous), at(j).world) || isSamePlace(at(i), at(j).world) || isSamePlace(at(next), at(j).world);
        }
        if (isFree)
            return i;
    }
    if (flat != NONE)
        return flat;
    // The middles of the last triangle's edges lie on the outline, where everything counts as inside or not.
    return count == 3 ? 0 : NONE;
}

void Triangulation3D::cutUp(Loop& loop)
{
    FlatOutline flatLoop;
    for (Corner const& corner : loop)
        flatLoop.add(project(corner.vertex->world));
    while (loop.size() >= 3) {
        int const found = findCorner(loop, flatLoop);
        if (found == NONE)
            return;
        auto const corner = loop.begin() + found;
        Corner& before = corner == loop.begin() ? loop.back() : corner[-1];
        Corner const& after = corner + 1 == loop.end() ? loop.front() : corner[1];
        if (!isFlat(*before.vertex, *corner->vertex, *after.vertex)) {
            bool const isLast = loop.size() == 3;
            unsigned int const hidden = before.isCut * 1u | corner->isCut * 2u | (!isLast || after.isCut) * 4u;
            m_triangles.push_back({{before.vertex, corner->vertex, after.vertex}, hidden});
            before.isCut = true;
        } else if (corner->vertex->world.distanceToPoint(after.vertex->world)
            > corner->vertex->world.distanceToPoint(before.vertex->world)) {
            before.isCut = corner->isCut; // the longer edge gives its look to the new one
        }
        loop.erase(corner);
        flatLoop.remove(found);
    }
}

}
