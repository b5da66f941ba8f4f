#pragma once

#include "rq_core/scene3d/Point3D.h"
#include "rq_core/util/ArrayList.h"

namespace qel {

class Figure3D;
class Object3D;
class Triangle3D;
class Vertex3D;

/// Puts others in the place of a figure. They look as it does, and triangles face where it does.
class Pieces3D {
public:
    /// The figure must stand in a scene, as the factory places it.
    explicit Pieces3D(Figure3D& figure);

    /// A triangle over a part of the figure, right behind `previous` in the scene: the figure or one of its pieces. Null when it would be
    /// flat.
    Triangle3D* add(Vertex3D& a, Vertex3D& b, Vertex3D& c, unsigned int hiddenEdges, Object3D& previous) const;
    /// A part without any width: a line when the figure is one, else a polygon that goes there and back.
    Figure3D* addLine(Vertex3D& start, Vertex3D& end) const;
    /// Triangles over all that lies inside an outline, and the lines on which it has no width. They are added to the lists; without a list
    /// there are no lines.
    void addInside(ArrayList<Vertex3D*> const& outline, ArrayList<Triangle3D*>* triangles, ArrayList<Figure3D*>* lines) const;
    /// Whether three corners lie on one line, or so close to one that the normal is an accident.
    bool isFlat(Vertex3D const& a, Vertex3D const& b, Vertex3D const& c) const;
    /// Deletes the figure.
    void finish() const;

private:
    void place(Figure3D& piece, Object3D& previous) const;

    Figure3D& m_figure;
    Point3D m_normal; ///< of length 0 when the figure has none
};

}
