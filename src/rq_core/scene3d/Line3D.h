#pragma once

#include "rq_core/scene3d/Figure3D.h"

namespace qel {

/// A straight line between two vertices. It is seen from everywhere, and light doesn't change the colour of its pen.
class Line3D : public Figure3D {
public:
    Line3D(Scene3D& scene, Vertex3D* start, Vertex3D* end, Style3D& style)
        : Figure3D(scene, style)
        , m_start(start)
        , m_end(end)
    {
    }

    using Figure3D::toString;
    String const& toString(bool aligned) const override { return describe("Line3D", aligned); }
    int vertexCount() const override { return 2; }
    Vertex3D const& vertexAt(int i) const override { return corner(i); }
    Vertex3D& vertexAt(int i) override { return corner(i); }
    void render(TransformStack const* stack, UQVect& vect, UQText& text) override;

private:
    Vertex3D& corner(int i) const;

    Vertex3D* m_start;
    Vertex3D* m_end;
};

}
