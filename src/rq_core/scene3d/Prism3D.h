#pragma once

#include "rq_core/scene3d/Point3D.h"

#include <vector>

namespace qel {

class Element3D;
class Figure3D;
class Vertex3D;

/// The corners of a solid that a flat figure becomes: the base, and the top at the other end. The base faces outwards as its corners are
/// counted here; the top has the same numbers, so as a figure it needs them in reverse. They go round: -1 is the last corner.
class Prism3D {
public:
    /// Makes an empty solid. Code 15 when the figure isn't in a group, since it may be part of a solid already.
    static Element3D& createSolid(Figure3D& base);

    /// Makes the vertices of the top.
    Prism3D(Figure3D& base, Point3D const& direction);

    /// Whether base() gives the corners of the figure in reverse order. It begins with the same corner.
    bool isReversed() const { return m_reversed; }
    Vertex3D& base(int i) const { return *m_base[index(i)]; }
    Vertex3D& top(int i) const { return *m_top[index(i)]; }
    /// Adds the sides to the solid, in the style of the figure.
    void addSides(Element3D& solid, bool withoutPen) const;

private:
    int count() const { return static_cast<int>(m_base.size()); }
    std::size_t index(int i) const { return static_cast<std::size_t>((i + count()) % count()); }

    Figure3D& m_figure;
    bool m_reversed;
    std::vector<Vertex3D*> m_base;
    std::vector<Vertex3D*> m_top;
};

}
