/*
 * Keeps a set of vertex pointers as a binary search tree inside one array, with the nodes in the
 * order in which they were added. find() walks down from node 0 and ends at the vertex or at the
 * free place where add() links a new node. Children are indexes, so they stay right when the array
 * moves.
 */
#include "rq_core/scene3d/VertexSet3D.h"

#include "rq_core/util/Exception.h"

#include <algorithm>
#include <cstdint>
#include <functional>
#include <vector>

namespace qel {

namespace {

/// By what the tree is ordered. Vertices usually come by ascending address, which would make the tree a list, so this scatters them.
std::uint64_t rank(Vertex3D const* vertex)
{
    // The factor is odd, so modulo 2^64 two different addresses never get the same rank.
    return reinterpret_cast<std::uintptr_t>(vertex) * 0x9E3779B97F4A7C15;
}

}

bool VertexSet3D::find(Vertex3D const& vertex, int& node, int& side) const
{
    for (int next = m_count > 0 ? 0 : NONE; next != NONE; next = m_nodes[node].children[side]) {
        node = next;
        if (m_nodes[node].key == &vertex)
            return true;
        side = rank(&vertex) > rank(m_nodes[node].key);
    }
    return false;
}

void VertexSet3D::add(Vertex3D& vertex)
{
    // In an empty set find() leaves this as it is, and the new entry becomes the root without a
    // link.
    int parent = NONE;
    int side = 0;
    if (find(vertex, parent, side))
        return;
    int const entry = addEntry(vertex);
    // Linked only now, because addEntry() may have moved the nodes.
    if (parent != NONE)
        m_nodes[parent].children[side] = entry;
}

bool VertexSet3D::contains(Vertex3D& vertex) const
{
    int node;
    int side;
    return find(vertex, node, side);
}

int VertexSet3D::addEntry(Vertex3D& vertex)
{
    if (m_count == m_capacity) {
        // Tested first, as doubling would overflow. The capacity goes from 0 to 128, then 256.
        if (m_capacity > INT32_MAX / 2)
            throw Exception(ERR_FAILED, "Array overrun");
        int const capacity = std::max(2 * m_capacity, 128);
        std::unique_ptr<Node[]> nodes(new Node[static_cast<std::size_t>(capacity)]);
        std::copy_n(m_nodes.get(), m_count, nodes.get());
        m_nodes = std::move(nodes);
        m_capacity = capacity;
    }
    m_nodes[m_count] = {&vertex, {NONE, NONE}};
    return m_count++;
}

void VertexSet3D::clear(bool release)
{
    // Old nodes needn't be wiped, since addEntry() overwrites them together with their links.
    m_count = 0;
    if (!release)
        return;
    m_nodes.reset();
    m_capacity = 0;
}

int VertexSet3D::toArray(Vertex3D** out, int max) const
{
    // Collects all vertices even for a small `max`, because the tree's order says nothing about
    // which addresses are lowest. A negative `max` writes none.
    std::vector<Vertex3D*> vertices(static_cast<std::size_t>(m_count));
    if (m_count > 0)
        inOrderFill(vertices.data(), 0, m_count, 0);
    std::sort(vertices.begin(), vertices.end(), std::less<>());
    return static_cast<int>(std::copy_n(vertices.begin(), std::clamp(max, 0, m_count), out) - out);
}

int VertexSet3D::inOrderFill(Vertex3D** out, int written, int max, int node) const
{
    auto const& [key, children] = m_nodes[node];
    if (children[0] != NONE)
        written = inOrderFill(out, written, max, children[0]);
    if (written < max)
        out[written++] = key;
    return children[1] == NONE ? written : inOrderFill(out, written, max, children[1]);
}

}
