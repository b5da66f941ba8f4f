/*
 * Stores vertices in a chain of blocks that never move, and places them in the view. A projection
 * runs over the whole chain and is also remembered, so that addVertex() can place later vertices
 * in the same way. applyWorldTransform() has to come first, because applyPerspective() changes its
 * results in place. showsFront() relies on the same remembered projection.
 */
#include "rq_core/scene3d/VertexList3D.h"

#include "rq_core/scene3d/Extents3D.h"
#include "rq_core/scene3d/Plane3D.h"
#include "rq_core/util/Exception.h"

#include <algorithm>

namespace qel {

VertexBlock::VertexBlock(int capacity)
    : m_vertices(std::make_unique<Vertex3D[]>(static_cast<std::size_t>(std::max(capacity, MIN_CAPACITY))))
    , m_capacity(std::max(capacity, MIN_CAPACITY))
{
}

VertexBlock::~VertexBlock()
{
    // One by one: a long chain would need a deep stack.
    while (m_next)
        m_next = std::move(m_next->m_next);
}

Vertex3D* VertexBlock::addVertices(int count)
{
    if (count < 0)
        throw Exception(ERR_INVALID_ARGUMENT, "VertexBlock::addVertices: count must not be negative");
    VertexBlock* block = this;
    // The vertices must lie in a row, so a block with too little room is passed over. A new block
    // has room for at least `count`, which ends the loop: if 10 places are free, 300 vertices go
    // into a new block of 300.
    while (count > block->m_capacity - block->m_used) {
        if (!block->m_next)
            block->m_next = std::make_unique<VertexBlock>(count);
        block = block->m_next.get();
    }
    Vertex3D* const first = block->end();
    block->m_used += count;
    return first;
}

template<typename Visit>
void VertexBlock::forEach(Visit visit)
{
    for (VertexBlock* block = this; block; block = block->next()) {
        for (Vertex3D& vertex : *block)
            visit(vertex);
    }
}

void VertexBlock::applyWorldTransform(Matrix3D const& matrix)
{
    // The copy is for speed: `matrix` might overlap with the vertices that are written, so it would be read anew for each.
    forEach([copy = matrix](Vertex3D& vertex) { copy.transformPoint(vertex.world, vertex.aligned); });
}

void VertexBlock::applyPerspective(float centreX, float centreY, float distance)
{
    forEach([=](Vertex3D& vertex) { vertex.applyPerspective(centreX, centreY, distance); });
}

Vertex3D* VertexList3D::addVertex(float x, float y, float z)
{
    Vertex3D* const vertex = addVertices(1);
    vertex->world = {x, y, z};
    // The order matters: perspective works on the aligned point that the transform writes.
    if (m_worldTransform)
        m_worldTransform->transformPoint(vertex->world, vertex->aligned);
    if (m_perspectiveOn)
        vertex->applyPerspective(m_perspectiveX, m_perspectiveY, m_perspectiveDistance);
    return vertex;
}

Vertex3D* VertexList3D::addVertices(int count)
{
    // Passes only full blocks, so one with a few free places still gets single vertices after a
    // long row went behind it. It stops at the last block, to which a new one is added if needed.
    while (m_firstWithRoom->used() == m_firstWithRoom->capacity() && m_firstWithRoom->next())
        m_firstWithRoom = m_firstWithRoom->next();
    return m_firstWithRoom->addVertices(count);
}

void VertexList3D::applyWorldTransform(Matrix3D const& matrix)
{
    if (!m_worldTransform)
        m_worldTransform = std::make_unique<Matrix3D>();
    *m_worldTransform = matrix;
    // Otherwise vertices added from now on would get the old perspective, which the others have
    // just lost.
    m_perspectiveOn = false;
    VertexBlock::applyWorldTransform(matrix);
}

void VertexList3D::applyPerspective(float centreX, float centreY, float distance)
{
    m_perspectiveX = centreX;
    m_perspectiveY = centreY;
    m_perspectiveDistance = distance;
    m_perspectiveOn = true;
    VertexBlock::applyPerspective(centreX, centreY, distance);
}

bool VertexList3D::showsFront(Plane3D const& plane) const
{
    if (!m_worldTransform)
        return true;
    auto const axis = [&](int i) {
        auto const& [x, y, z, unused] = m_worldTransform->m[i];
        return Point3D{x, y, z};
    };
    // Cross products of the matrix axes keep the normal upright on the plane where scales differ.
    // With the axes (2,0,0), (0,1,0) and (0,0,1), the normal (1,1,0) becomes (1,2,0).
    Point3D const& normal = plane.normal.world;
    Point3D const alignedNormal = Point3D::crossProduct(axis(1), axis(2)) * normal.x + Point3D::crossProduct(axis(2), axis(0)) * normal.y
        + Point3D::crossProduct(axis(0), axis(1)) * normal.z;
    // Without perspective the view looks along z everywhere. With it, the line of sight runs from
    // the eye to a point of the plane, which is transformed anew because its aligned point is
    // already in perspective.
    Point3D sight{0, 0, 1};
    if (m_perspectiveOn) {
        Point3D const eye{m_perspectiveX, m_perspectiveY, -m_perspectiveDistance};
        m_worldTransform->transformPoint(plane.p0->world, sight);
        sight -= eye;
    }
    // A plane seen exactly edge-on counts as showing its front.
    return Point3D::dotProduct(alignedNormal, sight) >= 0;
}

void VertexList3D::worldExtents(Point3D& min, Point3D& max) const
{
    Extents3D box;
    for (ConstVertexIterator vertices(*this); vertices.hasNext();)
        box += vertices.next()->world;
    min = box.min;
    max = box.max;
}

void VertexList3D::alignedExtents(Point3D& min, Point3D& max) const
{
    Extents3D box;
    for (ConstVertexIterator vertices(*this); vertices.hasNext();)
        box += vertices.next()->aligned;
    min = box.min;
    max = box.max;
}

void VertexList3D::extents(Vertex3D& min, Vertex3D& max) const
{
    worldExtents(min.world, max.world);
    if (ConstVertexIterator(*this).hasNext())
        alignedExtents(min.aligned, max.aligned);
    else
        max = min;
}

}
