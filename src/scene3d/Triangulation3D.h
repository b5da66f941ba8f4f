#pragma once

#include "scene3d/Point3D.h"
#include "util/ArrayList.h"

#include <vector>

namespace qel {

class Vertex3D;
class VertexList3D;

/// Cuts the inside of a flat outline into triangles. The even-odd rule tells what is inside.
class Triangulation3D {
public:
    struct Triangle {
        Vertex3D* corners[3];
        unsigned int hiddenEdges; ///< As in Triangle3D: all but those on the outline.
    };

    /// Points where the outline crosses itself become new vertices.
    Triangulation3D(ArrayList<Vertex3D*> const& outline, VertexList3D& vertices);

    std::vector<Triangle> const& triangles() const { return m_triangles; }

private:
    struct Corner {
        Vertex3D* vertex;
        bool isCut = false; ///< The edge from here to the next corner isn't part of the outline.
    };
    /// Corners around one area.
    using Loop = std::vector<Corner>;
    using FlatOutline = ArrayList<Point2Dtag>;

    void cutUp(Loop& loop);
    /// The corner to take off next, or -1.
    int findCorner(Loop const& loop, FlatOutline const& flatLoop) const;
    Point2Dtag project(Point3D const& point) const;

    void (*m_project)(Point3D const&, Point2Dtag&);
    FlatOutline m_outline;
    std::vector<Triangle> m_triangles;
};

}
