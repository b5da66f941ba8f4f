#pragma once

#include "rq_core/scene3d/Matrix3D.h"
#include "rq_core/scene3d/Vertex3D.h"

#include <memory>

namespace qel {

class Plane3D;

/// A row of vertices, and a chain of further blocks behind it. Vertices never move in memory.
class VertexBlock {
public:
    static constexpr int MIN_CAPACITY = 256;

    explicit VertexBlock(int capacity);
    VertexBlock(VertexBlock const&) = delete;
    VertexBlock& operator=(VertexBlock const&) = delete;
    ~VertexBlock();

    /// Returns the first of `count` vertices in a row. They come from the first block of the chain that has room for them, and live as long
    /// as the chain.
    Vertex3D* addVertices(int count);
    void applyWorldTransform(Matrix3D const& matrix);
    void applyPerspective(float centreX, float centreY, float distance);

    int capacity() const { return m_capacity; }
    int used() const { return m_used; }
    VertexBlock* next() const { return m_next.get(); }
    Vertex3D* begin() { return m_vertices.get(); }
    Vertex3D* end() { return begin() + m_used; }
    Vertex3D const* begin() const { return m_vertices.get(); }
    Vertex3D const* end() const { return begin() + m_used; }

private:
    template<typename Visit>
    void forEach(Visit visit);

    std::unique_ptr<Vertex3D[]> m_vertices;
    int m_capacity;
    int m_used = 0;
    std::unique_ptr<VertexBlock> m_next;
};

/// All vertices of a scene. Figures point into it. A new vertex is placed in the view as by the last projection.
class VertexList3D : public VertexBlock {
public:
    VertexList3D()
        : VertexBlock(MIN_CAPACITY)
    {
    }

    Vertex3D* addVertex(float x, float y, float z);
    Vertex3D* addVertex(Point3D const& world) { return addVertex(world.x, world.y, world.z); }
    /// As VertexBlock::addVertices(). Only the next projection places these vertices in the view.
    Vertex3D* addVertices(int count);
    /// Ends the perspective.
    void applyWorldTransform(Matrix3D const& matrix);
    /// Call it at most once after each applyWorldTransform().
    void applyPerspective(float centreX, float centreY, float distance);

    /// Whether the last projection shows the front of a plane. True before any projection.
    bool showsFront(Plane3D const& plane) const;

    // The corners of the box around all vertices, both (0,0,0) when there are none.

    void worldExtents(Point3D& min, Point3D& max) const;
    void alignedExtents(Point3D& min, Point3D& max) const;
    /// Both boxes at once. Without vertices the aligned point of `min` stays as it was, and `max` becomes a copy of `min`.
    void extents(Vertex3D& min, Vertex3D& max) const;

private:
    std::unique_ptr<Matrix3D> m_worldTransform;
    float m_perspectiveX = 0;
    float m_perspectiveY = 0;
    float m_perspectiveDistance = 0;
    bool m_perspectiveOn = false;
    VertexBlock* m_firstWithRoom = this; ///< All blocks before it are full.
};

/// Visits the vertices of a list. Their order is not that in which they were made.
template<typename Block, typename Vertex>
class BasicVertexIterator {
public:
    /// The list must outlive the iterator.
    explicit BasicVertexIterator(Block& list)
        : m_block(&list)
    {
        skipFinishedBlocks();
    }

    bool hasNext() const { return m_block; }
    /// Only while hasNext().
    Vertex* next()
    {
        Vertex* const vertex = m_block->begin() + m_index++;
        skipFinishedBlocks();
        return vertex;
    }

private:
    void skipFinishedBlocks()
    {
        while (m_block && m_index >= m_block->used()) {
            m_block = m_block->next();
            m_index = 0;
        }
    }

    Block* m_block;
    int m_index = 0;
};
using VertexIterator = BasicVertexIterator<VertexBlock, Vertex3D>;
using ConstVertexIterator = BasicVertexIterator<VertexBlock const, Vertex3D const>;

}
