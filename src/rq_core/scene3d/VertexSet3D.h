#pragma once

#include <memory>

namespace qel {

class Vertex3D;

/// Vertices of several figures, each once. They aren't owned.
class VertexSet3D {
public:
    VertexSet3D() = default;
    VertexSet3D(VertexSet3D const&) = delete;
    VertexSet3D& operator=(VertexSet3D const&) = delete;

    void add(Vertex3D& vertex);
    bool contains(Vertex3D& vertex) const;
    int count() const { return m_count; }
    /// With `release` the storage goes too.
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

    /// Adds a node without a link to it and returns its index; for add().
    int addEntry(Vertex3D& vertex);
    /// Writes the subtree of a node, in the tree's own order, behind the `written` vertices, and returns how many there are now.
    int inOrderFill(Vertex3D** out, int written, int max, int node) const;

private:
    struct Node {
        Vertex3D* key;
        int children[2]; ///< left and right
    };
    static constexpr int NONE = -1;

    /// Whether the tree has the vertex. If not, it belongs under `node`, on the `side` given.
    bool find(Vertex3D const& vertex, int& node, int& side) const;

    std::unique_ptr<Node[]> m_nodes; ///< The first one is the root.
    int m_capacity = 0;
    int m_count = 0;
};

}
