#pragma once

#include "rq_core/scene3d/Point3D.h"
#include "rq_core/util/ArrayList.h"

namespace qel {

class Figure3D;
class Object3D;
class Triangle3D;
class Vertex3D;

/// Replaces a figure by pieces, which look as it does. Triangles face to the same side as the figure.
class Pieces3D {
public:
    /// The figure must be in a group or an element.
    explicit Pieces3D(Figure3D& figure);

    /// Adds a triangle to the scene, right behind `previous`, which is the figure or one of its pieces. Null, and nothing is added, when
    /// the corners lie on one line.
    Triangle3D* add(Vertex3D& a, Vertex3D& b, Vertex3D& c, unsigned int hiddenEdges, Object3D& previous) const;
    /// Adds a piece without width: a line when the figure is one, else a polygon that goes there and back.
    Figure3D* addLine(Vertex3D& start, Vertex3D& end) const;
    /// Adds triangles for the inside of an outline, and lines where it has no width. Both are also added to the lists, which may be null;
    /// without a list there are no lines.
    void addInside(ArrayList<Vertex3D*> const& outline, ArrayList<Triangle3D*>* triangles, ArrayList<Figure3D*>* lines) const;
    /// Whether three corners lie on one line, or so close to one that only rounding decides where they face.
    bool isFlat(Vertex3D const& a, Vertex3D const& b, Vertex3D const& c) const;
    /// Deletes the figure.
    void finish() const;

private:
    void place(Figure3D& piece, Object3D& previous) const;

    Figure3D& m_figure;
    Point3D m_normal; ///< that of the figure, or (0, 0, 0) when it has none
};

}
