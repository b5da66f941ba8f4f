#pragma once

#include <memory>

namespace qel {

class Vertex3D;

/// A set of vertices, which stay with their list.
class VertexSet3D {
public:
    VertexSet3D() = default;
    VertexSet3D(VertexSet3D const&) = delete;
    VertexSet3D& operator=(VertexSet3D const&) = delete;

    void add(Vertex3D& vertex);
    bool contains(Vertex3D& vertex) const;
    int count() const { return m_count; }
    /// Removes all vertices. With `release` it also frees the memory.
    void clear(bool release);
    /// Writes `max` vertices at most, those with the lowest addresses in ascending order, and returns how many.
    int toArray(Vertex3D** out, int max) const;

    /// Calls `visit(vertex)` in the order in which the vertices were added.
    template<typename Visit>
    void forEach(Visit visit) const
    {
        for (int i = 0; i < m_count; ++i)
            visit(*m_nodes[i].key);
    }

    // For add() and toArray() only.

    /// Adds a node that no other node links to, and returns its index.
    int addEntry(Vertex3D& vertex);
    /// Writes the vertices below a node behind the first `written` ones, and returns how many there are then.
    int inOrderFill(Vertex3D** out, int written, int max, int node) const;

private:
    struct Node {
        Vertex3D* key;
        int children[2]; ///< left and right
    };
    static constexpr int NONE = -1;

    /// Whether the set has the vertex. If not, it belongs below `node`, as its child number `side`.
    bool find(Vertex3D const& vertex, int& node, int& side) const;

    std::unique_ptr<Node[]> m_nodes; ///< The first one is the root.
    int m_capacity = 0;
    int m_count = 0;
};

}
