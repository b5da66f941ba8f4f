#pragma once

#include "rq_core/scene3d/Figure3D.h"

namespace qel {

/// A triangle. Its corners are those of its plane.
class Triangle3D : public Figure3D {
public:
    // The edges that lie inside of a larger figure and are not outlined.
    enum HiddenEdge : unsigned int {
        HIDDEN_EDGE_0_1 = 1,
        HIDDEN_EDGE_1_2 = 2,
        HIDDEN_EDGE_2_0 = 4,
        ALL_EDGES_HIDDEN = 7,
    };

    /// Code 15 when the corners lie on one line.
    Triangle3D(Scene3D& scene, Vertex3D& a, Vertex3D& b, Vertex3D& c, Style3D& style, unsigned int hiddenEdges);

    bool bisect(Plane3D const& plane, ArrayList<Figure3D*>* pieces) override;
    using Figure3D::toString;
    String const& toString(bool aligned) const override { return describe("Triangle3D", aligned); }
    Element3D* extrude(Point3D const& direction, bool sidesWithoutPen) override;
    bool decompose(ArrayList<Triangle3D*>* triangles) override;
    int vertexCount() const override { return 3; }
    Vertex3D const& vertexAt(int i) const override { return corner(i); }
    Vertex3D& vertexAt(int i) override { return corner(i); }
    void render(TransformStack const* stack, UQVect& vect, UQText& text) override;

    unsigned int hiddenEdges() const { return m_hiddenEdges; }
    /// Makes the triangle face to its other side.
    void turnRound();

private:
    Vertex3D& corner(int i) const;
    /// Whether the edge that begins at this corner is hidden.
    bool hides(int i) const { return m_hiddenEdges >> i & 1; }
    /// The mask of hidden edges.
    static unsigned int edges(bool first, bool second, bool third) { return first * 1u | second * 2u | third * 4u; }

    unsigned int m_hiddenEdges;
};

}
