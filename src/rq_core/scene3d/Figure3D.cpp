/*
 * Holds what figures can work out from their corners alone: extents, the side of a plane,
 * visibility and device points. Extents are kept until a caller asks to recalculate them, so
 * whoever moves a vertex must do that. Tests against a plane either read the relation stored in
 * each vertex or compute it afresh, and both are summed up by combinedRelation(). Extruding and
 * decomposing have only fallbacks here: one throws, the other returns false.
 */
#include "rq_core/scene3d/Figure3D.h"

#include "rq_core/iface/SharedRecords.h"
#include "rq_core/scene3d/Factory3D.h"
#include "rq_core/scene3d/Scene3D.h"
#include "rq_core/scene3d/Transform3D.h"
#include "rq_core/scene3d/VertexSet3D.h"
#include "rq_core/util/Truncate.h"

namespace qel {

namespace {

// Corners on the plane set neither flag, so they don't decide anything while another corner lies
// off it. A triangle with one corner on the plane and two behind it is passed on as behind only.
template<typename RelationOf>
int combinedRelation(Figure3D const& figure, RelationOf relationOf)
{
    int const count = figure.vertexCount();
    if (count <= 0)
        return RELATION_UNKNOWN;
    bool anyInFront = false;
    bool anyBehind = false;
    for (int i = 0; i < count; ++i) {
        int const relation = relationOf(figure.vertexAt(i));
        anyInFront |= relation == RELATION_IN_FRONT;
        anyBehind |= relation == RELATION_BEHIND;
    }
    return relationOfFigure(anyInFront, anyBehind);
}

}

Figure3D::Figure3D(Scene3D& scene)
    : Figure3D(scene, scene.factory().styleRegistry().defaultStyle())
{
}

Extents3D const& Figure3D::worldExtents(bool recalculate)
{
    // A figure without corners never becomes valid and simply runs the empty loop on each call.
    if (recalculate || !m_worldExtents.valid) {
        m_worldExtents.reset();
        for (int i = 0, count = vertexCount(); i < count; ++i)
            m_worldExtents += vertexAt(i).world;
    }
    return m_worldExtents;
}

Extents3D const& Figure3D::alignedExtents(bool recalculate)
{
    if (recalculate || !m_alignedExtents.valid) {
        m_alignedExtents.reset();
        for (int i = 0, count = vertexCount(); i < count; ++i)
            m_alignedExtents += vertexAt(i).aligned;
        // The normal follows the aligned coordinates as the extents do, so it is renewed in the
        // same step. A caller that skips recalculation after a rotation keeps both old values.
        if (m_plane)
            m_plane->calculateAlignedNormal();
    }
    return m_alignedExtents;
}

void Figure3D::collect(VertexSet3D& vertices)
{
    for (int i = 0, count = vertexCount(); i < count; ++i)
        vertices.add(vertexAt(i));
}

Element3D* Figure3D::extrude(Point3D const&, bool)
{
    throw Exception(ERR_FAILED, "Extrusion is not supported by this figure");
}

bool Figure3D::decompose(ArrayList<Triangle3D*>*)
{
    return false;
}

int Figure3D::vertexRelationship() const
{
    // Reads what was stored in the vertices earlier, so that must have been done for the plane in
    // question. A vertex with any other value throws instead of being miscounted.
    return combinedRelation(*this, [](Vertex3D const& vertex) {
        switch (vertex.relation) {
        case RELATION_BEHIND:
        case RELATION_IN_FRONT:
        case RELATION_ON_PLANE:
            return vertex.relation;
        default:
            throw Exception(ERR_FAILED, "Invalid vertex relation in Figure3D::vertexRelationship()");
        }
    });
}

int Figure3D::relationshipTo(Plane3D const& plane) const
{
    // All points of the plane have this product with the normal, so the difference below has the
    // sign of the side. With normal (0, 0, 1) and p0 at z = 5, a corner at z = 7 gives 2.
    float const d = Point3D::dotProduct(plane.normal.world, plane.p0->world);
    return combinedRelation(
        *this, [&](Vertex3D const& vertex) { return relationAt(Point3D::dotProduct(plane.normal.world, vertex.world) - d); });
}

Plane3D* Figure3D::createPlane(Vertex3D& a, Vertex3D& b, Vertex3D& c)
{
    // Replacing a plane would free the one to which earlier callers may still hold the returned
    // pointer. The figure stays the owner.
    if (m_plane)
        throw Exception(ERR_INVALID_ARGUMENT, "Figure already has a plane");
    m_plane = std::make_unique<Plane3D>(a, b, c);
    return m_plane.get();
}

bool Figure3D::isVisible(Point3D const& view) const
{
    // The two fixed settings win over the plane. Otherwise a figure without a plane is visible
    // from everywhere.
    if (visibility == ALWAYS_VISIBLE || visibility == NEVER_VISIBLE)
        return visibility == ALWAYS_VISIBLE;
    return !m_plane || m_plane->isVisible(view, true);
}

void Figure3D::copyAttributesFrom(Figure3D const& other)
{
    m_style = other.m_style;
    litColor = other.litColor;
    specularColor = other.specularColor;
    visibility = other.visibility;
}

void Figure3D::applyMin(Vertex3D const& vertex, Vertex3D& min)
{
    Extents3D::lower(min.world, vertex.world);
    Extents3D::lower(min.aligned, vertex.aligned);
}

void Figure3D::applyMax(Vertex3D const& vertex, Vertex3D& max)
{
    Extents3D::raise(max.world, vertex.world);
    Extents3D::raise(max.aligned, vertex.aligned);
}

int Figure3D::devicePoints(TransformStack const* stack, GDIPOINTtag* out) const
{
    GDIPOINTtag const* const begin = out;
    for (int i = 0, count = vertexCount(); i < count; ++i) {
        Point3D const& point = vertexAt(i).aligned;
        // Skipped corners leave no hole in `out`, so 4 corners of which one is NaN give 3 points.
        // Callers need room for vertexCount() points, but must use the returned count.
        if (!point.isFinite())
            continue;
        if (stack)
            Transform3D(*stack).transformPoint(point, *out);
        else
            *out = {truncateTo<int>(point.x), truncateTo<int>(point.y)};
        ++out;
    }
    return static_cast<int>(out - begin);
}

String const& Figure3D::describe(char const* name, bool aligned) const
{
    String& text = getToStringBuf().append(name).append(":");
    for (int i = 0, count = vertexCount(); i < count; ++i) {
        if (i > 0)
            text.append("->");
        Vertex3D const& vertex = vertexAt(i);
        (aligned ? vertex.aligned : vertex.world).toString(text);
    }
    return text.append("\n");
}

}
