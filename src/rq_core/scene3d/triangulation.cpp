#include "rq_core/scene3d/triangulation.h"

#include "rq_core/scene3d/Extents3D.h"
#include "rq_core/scene3d/VertexList3D.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <numbers>

namespace qel {

namespace {

constexpr int NONE = -1;

/// A corner in the plane of the outline. Thin triangles need double precision.
struct Corner {
    double x;
    double y;
    Vertex3D* vertex;
};

double distance(Corner const& a, Corner const& b)
{
    return std::hypot(b.x - a.x, b.y - a.y);
}

/// Twice the area of a triangle; negative when its corners run clockwise.
double area(Corner const& a, Corner const& b, Corner const& c)
{
    return (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);
}

/// The corners of an outline, seen from the side from which they run counter-clockwise.
std::vector<Corner> flatten(std::vector<Vertex3D*> const& outline)
{
    Point3D const origin = outline[0]->world;
    auto const farthest = [&](auto wayTo) {
        Point3D result;
        for (Vertex3D const* vertex : outline) {
            Point3D const way = wayTo(vertex->world - origin);
            if (way.vectorLength() > result.vectorLength())
                result = way;
        }
        result.normalize();
        return result;
    };
    Point3D const xAxis = farthest([](Point3D const& way) { return way; });
    Point3D const yAxis = farthest([&](Point3D const& way) { return way - xAxis * Point3D::dotProduct(way, xAxis); });
    std::vector<Corner> corners;
    for (Vertex3D* vertex : outline) {
        Point3D const way = vertex->world - origin;
        corners.push_back({Point3D::dotProduct(way, xAxis), Point3D::dotProduct(way, yAxis), vertex});
    }
    double sum = 0;
    for (std::size_t i = 1; i < corners.size(); ++i)
        sum += area(corners[0], corners[i - 1], corners[i]);
    for (Corner& corner : corners)
        corner.y = sum < 0 ? -corner.y : corner.y;
    return corners;
}

/// An outline as a net of edges that meet only at corners. No two corners are at the same place.
class Net {
public:
    Net(std::vector<Vertex3D*> const& outline, double tolerance, VertexList3D& vertices);

    Corner const& corner(int i) const { return m_corners[i]; }
    double tolerance() const { return m_tolerance; }
    /// The outlines of the areas inside, counter-clockwise. Where an area has a hole, its outline passes a corner twice.
    std::vector<std::vector<int>> areas();
    /// The edges that border no area.
    std::vector<std::pair<Vertex3D*, Vertex3D*>> const& lines() const { return m_lines; }

private:
    struct Edge {
        int from;
        int to;
        int count = 0; ///< How often the outline runs along it. If that is odd, one side of the edge is inside.
    };
    /// An edge in the direction that has an area on its left.
    struct Way {
        int from;
        int to;
        bool isTaken = false;
    };

    int cornerAt(double x, double y) const;
    void addCrossings(std::vector<int> const& path, VertexList3D& vertices);
    std::vector<Edge> edgesOf(std::vector<int> const& path) const;
    bool isAreaLeftOf(Edge const& edge, std::vector<Edge> const& edges) const;
    void addWay(int from, int to);
    int nextWay(Way const& way, int first) const;

    double m_tolerance;
    std::vector<Corner> m_corners;
    std::vector<Way> m_ways;
    std::vector<std::vector<int>> m_waysFrom; ///< for each corner
    std::vector<std::pair<Vertex3D*, Vertex3D*>> m_lines;
};

Net::Net(std::vector<Vertex3D*> const& outline, double tolerance, VertexList3D& vertices)
    : m_tolerance(tolerance)
{
    std::vector<int> path;
    for (Corner const& corner : flatten(outline)) {
        int number = cornerAt(corner.x, corner.y);
        if (number == NONE) {
            number = static_cast<int>(m_corners.size());
            m_corners.push_back(corner);
        }
        path.push_back(number);
    }
    path.push_back(path[0]);
    addCrossings(path, vertices);
    m_waysFrom.resize(m_corners.size());
    std::vector<Edge> const edges = edgesOf(path);
    for (Edge const& edge : edges) {
        bool const isLeft = isAreaLeftOf(edge, edges);
        bool const isRight = isLeft != (edge.count % 2 == 1);
        if (isLeft)
            addWay(edge.from, edge.to);
        if (isRight)
            addWay(edge.to, edge.from);
        if (!isLeft && !isRight)
            m_lines.emplace_back(m_corners[edge.from].vertex, m_corners[edge.to].vertex);
    }
}

int Net::cornerAt(double x, double y) const
{
    auto const found = std::find_if(
        m_corners.begin(), m_corners.end(), [&](Corner const& corner) { return std::hypot(corner.x - x, corner.y - y) <= m_tolerance; });
    return found == m_corners.end() ? NONE : static_cast<int>(found - m_corners.begin());
}

void Net::addCrossings(std::vector<int> const& path, VertexList3D& vertices)
{
    for (std::size_t i = 1; i < path.size(); ++i) {
        for (std::size_t j = i + 1; j < path.size(); ++j) {
            Corner const& a = m_corners[path[i - 1]];
            Corner const& b = m_corners[path[i]];
            Corner const& c = m_corners[path[j - 1]];
            Corner const& d = m_corners[path[j]];
            double const aside = area(c, d, a);
            double const bside = area(c, d, b);
            if ((aside > 0) == (bside > 0) || (area(a, b, c) > 0) == (area(a, b, d) > 0))
                continue;
            double const part = aside / (aside - bside);
            double const x = a.x + (b.x - a.x) * part;
            double const y = a.y + (b.y - a.y) * part;
            if (cornerAt(x, y) == NONE)
                m_corners.push_back(
                    {x, y, vertices.addVertex(a.vertex->world + (b.vertex->world - a.vertex->world) * static_cast<float>(part))});
        }
    }
}

/// Between any two corners there is one edge at most, and none lies on it.
std::vector<Net::Edge> Net::edgesOf(std::vector<int> const& path) const
{
    std::vector<Edge> edges;
    std::map<std::pair<int, int>, std::size_t> numbers;
    for (std::size_t i = 1; i < path.size(); ++i) {
        int from = path[i - 1];
        int const to = path[i];
        if (from == to)
            continue;
        Corner const& a = m_corners[from];
        Corner const& b = m_corners[to];
        double const length = distance(a, b);
        std::vector<std::pair<double, int>> stops;
        for (int corner = 0; corner < static_cast<int>(m_corners.size()); ++corner) {
            Corner const& c = m_corners[corner];
            double const part = ((c.x - a.x) * (b.x - a.x) + (c.y - a.y) * (b.y - a.y)) / (length * length);
            if (corner != from && corner != to && part > 0 && part < 1 && std::abs(area(a, b, c)) <= m_tolerance * length)
                stops.emplace_back(part, corner);
        }
        std::sort(stops.begin(), stops.end());
        stops.emplace_back(1, to);
        for (auto const& [part, stop] : stops) {
            auto const [known, isNew] = numbers.try_emplace(std::minmax(from, stop), edges.size());
            if (isNew)
                edges.push_back({from, stop});
            ++edges[known->second].count;
            from = stop;
        }
    }
    return edges;
}

/// A line from inside an area to the outside crosses an odd number of borders.
bool Net::isAreaLeftOf(Edge const& edge, std::vector<Edge> const& edges) const
{
    Corner const& a = m_corners[edge.from];
    Corner const& b = m_corners[edge.to];
    bool const isSteep = std::abs(b.y - a.y) > std::abs(b.x - a.x);
    auto const along = isSteep ? &Corner::y : &Corner::x;
    auto const across = isSteep ? &Corner::x : &Corner::y;
    bool const isLeftUp = isSteep ? b.y < a.y : b.x > a.x;
    double const start = (a.*along + b.*along) / 2;
    double const height = (a.*across + b.*across) / 2;
    bool isInside = false;
    for (Edge const& other : edges) {
        Corner const& c = m_corners[other.from];
        Corner const& d = m_corners[other.to];
        if (&other == &edge || other.count % 2 == 0 || (c.*along > start) == (d.*along > start))
            continue;
        double const crossing = c.*across + (d.*across - c.*across) * (start - c.*along) / (d.*along - c.*along);
        isInside ^= (crossing > height) == isLeftUp;
    }
    return isInside;
}

void Net::addWay(int from, int to)
{
    m_waysFrom[from].push_back(static_cast<int>(m_ways.size()));
    m_ways.push_back({from, to});
}

/// How the outline of an area goes on after `way`: the first one clockwise from there has the same area on its left.
int Net::nextWay(Way const& way, int first) const
{
    Corner const& centre = m_corners[way.to];
    auto const direction = [&](int corner) { return std::atan2(m_corners[corner].y - centre.y, m_corners[corner].x - centre.x); };
    int next = NONE;
    double smallest = 0;
    for (int i : m_waysFrom[way.to]) {
        if (m_ways[i].isTaken && i != first)
            continue;
        double angle = direction(way.from) - direction(m_ways[i].to);
        if (angle <= 0)
            angle += 2 * std::numbers::pi;
        if (next == NONE || angle < smallest) {
            next = i;
            smallest = angle;
        }
    }
    return next;
}

std::vector<std::vector<int>> Net::areas()
{
    std::vector<std::vector<int>> areas;
    for (int first = 0; first < static_cast<int>(m_ways.size()); ++first) {
        if (m_ways[first].isTaken)
            continue;
        std::vector<int>& outline = areas.emplace_back();
        int way = first;
        do {
            outline.push_back(m_ways[way].from);
            m_ways[way].isTaken = true;
            way = nextWay(m_ways[way], first);
        } while (way != first && way != NONE);
    }
    return areas;
}

/// Cuts an area into triangles: it takes off one corner after another, with a triangle where the corner isn't on a straight line.
class Area {
public:
    Area(Net const& net, std::vector<int> outline)
        : m_net(net)
        , m_outline(std::move(outline))
        , m_isCut(m_outline.size())
    {
    }

    void cutUp(std::vector<OutlineTriangle>& triangles);

private:
    int count() const { return static_cast<int>(m_outline.size()); }
    int before(int i) const { return i > 0 ? i - 1 : count() - 1; }
    int after(int i) const { return i + 1 < count() ? i + 1 : 0; }
    Corner const& corner(int i) const { return m_net.corner(m_outline[i]); }
    bool isNeedless(int i) const;
    bool isEar(int i, double tolerance) const;
    int findCorner() const;

    Net const& m_net;
    std::vector<int> m_outline;
    std::vector<char> m_isCut; ///< for each corner, whether the edge to the next one is a cut, not a part of the outline
};

/// Whether a corner lies on a straight line and can be taken off without a triangle. Not so between a cut and a part of the outline, which
/// would become one edge.
bool Area::isNeedless(int i) const
{
    if (m_isCut[before(i)] != m_isCut[i])
        return false;
    Corner const& a = corner(before(i));
    Corner const& c = corner(after(i));
    return std::abs(area(a, corner(i), c)) <= m_net.tolerance() * distance(a, c);
}

/// Whether the triangle at a corner can be cut off: it lies inside, is higher than `tolerance`, and no other corner lies in it or as close
/// to its new edge as that.
bool Area::isEar(int i, double tolerance) const
{
    int const ends[] = {m_outline[before(i)], m_outline[i], m_outline[after(i)]};
    Corner const& a = m_net.corner(ends[0]);
    Corner const& b = m_net.corner(ends[1]);
    Corner const& c = m_net.corner(ends[2]);
    double const margin = tolerance * distance(c, a);
    if (area(a, b, c) <= margin)
        return false;
    return std::none_of(m_outline.begin(), m_outline.end(), [&](int other) {
        Corner const& p = m_net.corner(other);
        return area(a, b, p) > 0 && area(b, c, p) > 0 && area(c, a, p) >= -margin
            && std::find(std::begin(ends), std::end(ends), other) == std::end(ends);
    });
}

/// The corner to take off next. NONE when only a line is left.
int Area::findCorner() const
{
    if (count() == 3)
        return 1; // so that the last triangle begins with the first corner
    // In narrow places there is no room beside the new edge, so the second round does without.
    for (double const tolerance : {m_net.tolerance(), 0.0}) {
        for (int i = 0; i < count(); ++i) {
            if (isNeedless(i) || isEar(i, tolerance))
                return i;
        }
    }
    return NONE;
}

void Area::cutUp(std::vector<OutlineTriangle>& triangles)
{
    while (count() >= 3) {
        int const i = findCorner();
        if (i == NONE)
            return;
        int const previous = before(i);
        int const next = after(i);
        if (count() == 3 || !isNeedless(i)) {
            bool const closesWithCut = count() > 3 || m_isCut[next];
            triangles.push_back({{corner(previous).vertex, corner(i).vertex, corner(next).vertex},
                m_isCut[previous] * 1u | m_isCut[i] * 2u | closesWithCut * 4u});
            m_isCut[previous] = true;
        }
        m_outline.erase(m_outline.begin() + i);
        m_isCut.erase(m_isCut.begin() + i);
    }
}

}

OutlineParts triangulate(ArrayList<Vertex3D*> const& outline, VertexList3D& vertices)
{
    OutlineParts parts;
    std::vector<Vertex3D*> corners;
    Extents3D box;
    for (Vertex3D* corner : outline) {
        if (!corner->world.isFinite())
            continue;
        corners.push_back(corner);
        box += corner->world;
    }
    if (corners.empty())
        return parts;
    Net net(corners, planeTolerance(box.farthest()), vertices);
    parts.lines = net.lines();
    for (std::vector<int>& border : net.areas())
        Area(net, std::move(border)).cutUp(parts.triangles);
    return parts;
}

}
