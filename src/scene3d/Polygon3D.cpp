/*
 * Builds flat polygons from vertices, draws them, cuts them into triangles and extrudes them into
 * solids. A polygon keeps pointers to its vertices in outline order and gets a plane once the
 * added corners yield a normal. Cutting first gives crossing edges a common vertex, then clips
 * corner after corner off the stored outline, so it uses the polygon up. Extruding needs the
 * plane, may reverse the outline and makes the polygon itself the base of the solid.
 */
#include "scene3d/Polygon3D.h"

#include "iface/SharedRecords.h"
#include "iface/UQVect.h"
#include "scene3d/ComplexObject3D.h"
#include "scene3d/Factory3D.h"
#include "scene3d/Pieces3D.h"
#include "scene3d/Prism3D.h"
#include "scene3d/Scene3D.h"
#include "scene3d/Triangle3D.h"

#include <vector>

namespace qel {

/// Points that are closer than this count as one.
static constexpr float SAME_PLACE = 0.001f;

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
    polygon->addVertices(vertices, count);
    return polygon;
}

void Polygon3D::addVertex(Vertex3D& vertex)
{
    addVertices(&vertex, 1);
}

// Stores addresses, not copies, so the caller's array must stay in place as long as the polygon
// uses it.
void Polygon3D::addVertices(Vertex3D* vertices, int count)
{
    m_vertices.insureCapacity(m_vertices.size() + count);
    for (int i = 0; i < count; ++i)
        m_vertices.add(&vertices[i]);

    int const total = m_vertices.size();
    // Later corners do not change an existing plane. Corners in a line give no normal, so the next
    // call tries again: after (0,0,0), (1,0,0) and (2,0,0), adding (2,1,0) succeeds with the first
    // and the last two.
    if (plane() || total < 3)
        return;
    Vertex3D& first = vertexAt(0);
    Vertex3D& beforeLast = vertexAt(total - 2);
    Vertex3D& last = vertexAt(total - 1);
    Point3D normal;
    if (Point3D::calculateNormal(first.world, beforeLast.world, last.world, normal))
        createPlane(first, beforeLast, last);
}

void Polygon3D::render(TransformStack const* stack, UQVect& vect, UQText&)
{
    GDIPOINTtag few[64];
    std::vector<GDIPOINTtag> many;
    GDIPOINTtag* points = few;
    auto const count = static_cast<unsigned int>(vertexCount());
    if (count > std::size(few)) {
        many.resize(count);
        points = many.data();
    }
    devicePoints(stack, points);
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

// Counts the edges that a ray towards greater x crosses; an odd number means inside. In the square
// from (0,0) to (4,4), a ray from (1,2) meets only the edge at x = 4. An area that the outline
// goes round twice counts as outside.
bool Polygon3D::pointInPolygon(Point2Dtag const& point, ArrayList<Point2Dtag> const& outline)
{
    if (outline.size() < 1)
        return false;
    bool isInside = false;
    Point2Dtag const* previous = outline.end() - 1;
    for (Point2Dtag const& corner : outline) {
        // The strict comparison on both ends assigns a corner at the ray's height to one side, and
        // it drops level edges before their height of 0 becomes a divisor.
        if ((corner.y > point.y) != (previous->y > point.y)
            && point.x < (previous->x - corner.x) * (point.y - corner.y) / (previous->y - corner.y) + corner.x)
            isInside = !isInside;
        previous = &corner;
    }
    return isInside;
}

// Leaves out the triangle's own corners by address, so another vertex at the same place is still
// tested; `touches` goes by distance instead.
bool Polygon3D::containsOtherVertices(Vertex3D const& a, Vertex3D const& b, Vertex3D const& c) const
{
    return std::any_of(m_vertices.begin(), m_vertices.end(), [&](Vertex3D const* vertex) {
        return vertex != &a && vertex != &b && vertex != &c && vertex->world.inTriangle(a.world, b.world, c.world);
    });
}

bool Polygon3D::touches(Vertex3D const& a, Vertex3D const& b, Vertex3D const& c) const
{
    return std::any_of(m_vertices.begin(), m_vertices.end(), [&](Vertex3D const* vertex) {
        Point3D const& point = vertex->world;
        return point.inTriangle(a.world, b.world, c.world, 0.0001f) && point.distanceToPoint(a.world) > SAME_PLACE
            && point.distanceToPoint(b.world) > SAME_PLACE && point.distanceToPoint(c.world) > SAME_PLACE;
    });
}

// Both edges of a crossing get the same vertex, which then appears twice in the outline: A(0,0)
// B(2,2) C(2,0) D(0,2) becomes A X B C X D with X at (1,1).
void Polygon3D::insertCrossings()
{
    struct Crossing {
        int edge;
        float distance; ///< from the corner where the edge begins
        Vertex3D* vertex;
    };
    std::vector<Crossing> crossings;
    int const count = vertexCount();
    for (int i = 0; i < count; ++i) {
        Vertex3D& a = vertexAt(i);
        Vertex3D& b = vertexAt((i + 1) % count);
        // The last edge is a neighbour of the first one.
        for (int j = i + 2; j < (i == 0 ? count - 1 : count); ++j) {
            Vertex3D& c = vertexAt(j);
            Vertex3D& d = vertexAt((j + 1) % count);
            Point3D point;
            if (!Point3D::intersectionPoint(a.world, b.world, c.world, d.world, point))
                continue;
            auto const cornerAt = [&](Vertex3D& start, Vertex3D& end) {
                auto const isClose = [&](Vertex3D& corner) { return point.distanceToPoint(corner.world) <= SAME_PLACE; };
                return isClose(start) ? &start : isClose(end) ? &end : nullptr;
            };
            Vertex3D* const onAB = cornerAt(a, b);
            Vertex3D* const onCD = cornerAt(c, d);
            if (onAB && onCD)
                continue;
            // A crossing at an existing corner uses that vertex, and only the edge that lacks it
            // gets an entry.
            Vertex3D* const shared = onAB ? onAB : onCD ? onCD : scene().factory().vertexList().addVertex(point);
            if (!onAB)
                crossings.push_back({i, a.world.distanceToPoint(point), shared});
            if (!onCD)
                crossings.push_back({j, c.world.distanceToPoint(point), shared});
        }
    }
    std::stable_sort(crossings.begin(), crossings.end(),
        [](Crossing const& a, Crossing const& b) { return std::tie(a.edge, a.distance) < std::tie(b.edge, b.distance); });
    // Makes up for the places that earlier insertions have shifted: crossings on edges 0 and 2 go
    // in at 1 and 4. This works only because the crossings are sorted along the outline.
    int inserted = 0;
    for (Crossing const& crossing : crossings)
        m_vertices.insert(crossing.edge + 1 + inserted++, crossing.vertex);
}

/// Looks at a flat outline along the axis that it faces most.
static auto projectionOf(ArrayList<Vertex3D*> const& outline)
{
    // An outline that crosses itself may turn as much to one side as to the other: only the sizes tell.
    Point3D sizes;
    Point3D const first = outline[0]->world;
    // Each component is twice the area of one fan triangle as seen along that axis. The largest
    // sum marks the view that squeezes the outline least; ties go to z, then y.
    for (int i = 1; i + 1 < outline.size(); ++i) {
        Point3D const term = Point3D::crossProduct(outline[i]->world - first, outline[i + 1]->world - first);
        sizes += {std::abs(term.x), std::abs(term.y), std::abs(term.z)};
    }
    if (sizes.z >= sizes.x && sizes.z >= sizes.y)
        return projectZ;
    return sizes.y >= sizes.x ? projectY : projectX;
}

bool Polygon3D::decompose(ArrayList<Triangle3D*>* triangles)
{
    // Has to come first: from here on the vertices, `outline` and `isCut` share their indices.
    insertCrossings();
    Pieces3D const parts(*this);
    ArrayList<Point2Dtag> outline(vertexCount());
    ArrayList<bool> isCut(vertexCount()); // the edge from a corner to the next one
    auto const project = vertexCount() > 0 ? projectionOf(m_vertices) : projectZ;
    for (Vertex3D const* vertex : m_vertices) {
        Point2Dtag point;
        project(vertex->world, point);
        outline.add(point);
        isCut.add(false);
    }

    // A corner can go when the middle of the new edge lies inside the remaining outline and no
    // other vertex is in the way.
    auto const isEar = [&](Vertex3D const& a, Vertex3D const& b, Vertex3D const& c) {
        Point2Dtag middle;
        project((a.world + c.world) / 2, middle);
        return pointInPolygon(middle, outline) && !containsOtherVertices(a, b, c) && !touches(a, b, c);
    };
    int count;
    auto const before = [&](int i) { return (i + count - 1) % count; };
    auto const after = [&](int i) { return (i + 1) % count; };
    while ((count = vertexCount()) >= 3) {
        int ear = 0;
        for (; ear < count; ++ear) {
            Vertex3D const& a = vertexAt(before(ear));
            Vertex3D const& b = vertexAt(ear);
            Vertex3D const& c = vertexAt(after(ear));
            if (parts.isFlat(a, b, c) || isEar(a, b, c))
                break;
        }
        if (ear == count) {
            if (count > 3)
                break;
            ear = 0; // what is left is a triangle, wherever its middles seem to lie
        }
        int const previous = before(ear);
        int const next = after(ear);
        // Bits 1, 2 and 4 mark the edges that are cuts. A square clipped at index 0 twice gives 4,
        // then 1, both for the shared diagonal. The last triangle's third edge is not new, so its
        // own flag decides.
        bool const closesWithCut = count > 3 || isCut[next];
        Triangle3D* const piece = parts.add(
            vertexAt(previous), vertexAt(ear), vertexAt(next), isCut[previous] * 1u | isCut[ear] * 2u | closesWithCut * 4u, *this);
        if (piece && triangles)
            triangles->add(piece);
        // Without a triangle the new edge is the two old ones.
        isCut[previous] = piece || (isCut[previous] && isCut[ear]);
        // All three lose the same index, and only now, since the flags above are still read by the
        // old ones.
        m_vertices.remove(ear);
        outline.remove(ear);
        isCut.remove(ear);
    }
    parts.finish();
    return true;
}

Element3D* Polygon3D::extrude(Point3D const& direction, bool sidesWithoutPen)
{
    Element3D& solid = Prism3D::createSolid(*this);
    if (!plane())
        throwWithoutPlane();
    Prism3D const prism(*this, direction);
    // Corner 0 keeps its place while the sense of rotation changes: 0 1 2 3 becomes 0 3 2 1.
    if (prism.isReversed())
        std::reverse(m_vertices.begin() + 1, m_vertices.end());

    auto const above = [&](Vertex3D* corner) -> Vertex3D& { return prism.top(m_vertices.indexOf(corner)); };
    plane()->calculateWorldNormal();
    // The base has to face away from the direction. If both are (0,0,1), the product is 1, and
    // exchanging two of the plane's points turns the normal round.
    if (Point3D::dotProduct(plane()->normal.world, direction) > 0)
        *plane() = Plane3D(*plane()->p0, *plane()->p2, *plane()->p1);
    Polygon3D* const top = scene().factory().createPolygon(style());
    // The other order of the same points makes the top face opposite to the base. The plane is set
    // before any corner is added; otherwise `addVertices` would derive one itself.
    top->createPlane(above(plane()->p0), above(plane()->p2), above(plane()->p1));
    // Runs against the order of the base: with four corners, `top` is asked for 4, 3, 2 and 1.
    for (int i = 0, count = vertexCount(); i < count; ++i)
        top->addVertex(prism.top(count - i));

    solid.addObject(*this);
    prism.addSides(solid, sidesWithoutPen);
    solid.addObject(*top);
    return &solid;
}

// Lists the corners, which show whether there are too few of them or they lie in a line.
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
