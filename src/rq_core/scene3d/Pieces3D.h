#pragma once

#include "rq_core/scene3d/Point3D.h"

namespace qel {

class Figure3D;
class Object3D;
class Triangle3D;
class Vertex3D;

/// Puts triangles in the place of a figure. They look as it does and face where it does.
class Pieces3D {
public:
    explicit Pieces3D(Figure3D& figure);

    /// A triangle over a part of the figure, right behind `previous` in the scene: the figure or one of its pieces. Null when it would be
    /// flat.
    Triangle3D* add(Vertex3D& a, Vertex3D& b, Vertex3D& c, unsigned int hiddenEdges, Object3D& previous) const;
    /// Whether three corners lie on one line, or so close to one that the normal is an accident.
    bool isFlat(Vertex3D const& a, Vertex3D const& b, Vertex3D const& c) const;
    /// Deletes the figure.
    void finish() const;

private:
    Figure3D& m_figure;
    Point3D m_normal; ///< of length 0 when the figure has none
};

}
