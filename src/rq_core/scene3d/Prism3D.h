#pragma once

#include "rq_core/scene3d/Point3D.h"

#include <vector>

namespace qel {

class Element3D;
class Figure3D;
class Vertex3D;

/// A flat figure that becomes a solid: its corners and those of its copy at the other end. Seen from outside, the base runs
/// counter-clockwise and the top clockwise. Corners are counted on at the ends.
class Prism3D {
public:
    /// The solid of a figure, still empty. Code 15 when the figure isn't in a group, since it may be part of a solid already.
    static Element3D& createSolid(Figure3D& base);

    /// Makes the corners of the top.
    Prism3D(Figure3D& base, Point3D const& direction);

    /// Whether the corners of the figure run the other way. The first one is the same.
    bool isReversed() const { return m_reversed; }
    Vertex3D& base(int i) const { return *m_base[index(i)]; }
    Vertex3D& top(int i) const { return *m_top[index(i)]; }
    /// With the style of the figure.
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
