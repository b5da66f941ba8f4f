#pragma once

#include "rq_core/scene3d/Figure3D.h"

namespace qel {

/// A flat figure with four corners. The first three are those of its plane.
class Quadrangle3D : public Figure3D {
public:
    /// Code 15 when the first three corners lie on one line. All edges are drawn, whatever `hiddenEdges` says.
    Quadrangle3D(Scene3D& scene, Vertex3D& a, Vertex3D& b, Vertex3D& c, Vertex3D& d, Style3D& style, unsigned int hiddenEdges);

    using Figure3D::toString;
    String const& toString(bool aligned) const override { return describe("Quadrangle3D", aligned); }
    Element3D* extrude(Point3D const& direction, bool sidesWithoutPen) override;
    bool decompose(ArrayList<Triangle3D*>* triangles) override;
    int vertexCount() const override { return 4; }
    Vertex3D const& vertexAt(int i) const override { return corner(i); }
    Vertex3D& vertexAt(int i) override { return corner(i); }
    void render(TransformStack const* stack, UQVect& vect, UQText& text) override;

    unsigned int hiddenEdges() const { return m_hiddenEdges; }

private:
    Vertex3D& corner(int i) const;

    Vertex3D* m_fourth;
    unsigned int m_hiddenEdges;
};

}
