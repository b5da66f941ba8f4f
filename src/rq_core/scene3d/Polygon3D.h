#pragma once

#include "rq_core/scene3d/Figure3D.h"

namespace qel {

/// A flat figure with any number of corners. It gets its plane with the first corner that is out of line, and faces as its second corner
/// turns (its last one when addVertices() adds them all). An outline that is hollow there faces the other way: begin that of an area chart
/// on its base line. One that crosses itself is drawn well, but makes no solid: some of its sides would look inwards.
class Polygon3D : public Figure3D {
public:
    using Figure3D::Figure3D;

    /// The vertex must outlive the polygon.
    void addVertex(Vertex3D& vertex);
    /// `count` vertices in a row, as VertexList3D::addVertices() gives them.
    void addVertices(Vertex3D* vertices, int count);

    using Figure3D::toString;
    String const& toString(bool aligned) const override;
    Element3D* extrude(Point3D const& direction, bool sidesWithoutPen) override;
    bool decompose(ArrayList<Triangle3D*>* triangles) override;
    /// The same, but where the polygon has no width, as an area chart at zeros, it leaves its line: a polygon that goes there and back.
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
