#pragma once

#include "rq_core/scene3d/Figure3D.h"

namespace qel {

/// A flat figure with any number of corners.
///
/// In views with `flipY` it is seen from the side from which its first three corners run clockwise; of corners that addVertices() adds at
/// once, the first and the last two count. Where the outline has a dent there, the polygon shows its other side, so begin an area chart on
/// its base line. Outlines that cross themselves are drawn well, but don't extrude() them: some sides of the solid would face inwards.
class Polygon3D : public Figure3D {
public:
    using Figure3D::Figure3D;

    /// The vertex must outlive the polygon.
    void addVertex(Vertex3D& vertex);
    /// Adds `count` vertices in a row, as VertexList3D::addVertices() returns them.
    void addVertices(Vertex3D* vertices, int count);

    using Figure3D::toString;
    String const& toString(bool aligned) const override;
    Element3D* extrude(Point3D const& direction, bool sidesWithoutPen) override;
    bool decompose(ArrayList<Triangle3D*>* triangles) override;
    /// Also adds the lines where the polygon has no width, as an area chart at values of 0. Each is a polygon that goes there and back.
    void decompose(ArrayList<Triangle3D*>& triangles, ArrayList<Figure3D*>& lines);
    int vertexCount() const override { return m_vertices.size(); }
    Vertex3D const& vertexAt(int i) const override { return *m_vertices.get(i); }
    Vertex3D& vertexAt(int i) override { return *m_vertices.get(i); }
    void render(TransformStack const* stack, UQVect& vect, UQText& text) override;

    /// By the even-odd rule. Points on the outline fall either way.
    static bool pointInPolygon(Point2Dtag const& point, ArrayList<Point2Dtag> const& outline);
    /// Whether a corner other than these three lies inside their triangle.
    bool containsOtherVertices(Vertex3D const& a, Vertex3D const& b, Vertex3D const& c) const;

private:
    [[noreturn]] void throwWithoutPlane() const;

    ArrayList<Vertex3D*> m_vertices;
};

}
