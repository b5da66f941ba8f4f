#pragma once

#include "rq_core/util/ArrayList.h"

#include <vector>

namespace qel {

class Vertex3D;
class VertexList3D;

struct OutlineTriangle {
    Vertex3D* corners[3];
    unsigned int hiddenEdges; ///< those that aren't on the outline, as bits of Triangle3D::HiddenEdge
};

struct OutlineParts {
    std::vector<OutlineTriangle> triangles;
    std::vector<std::pair<Vertex3D*, Vertex3D*>> lines; ///< where the outline has no width, as an area chart at values of 0
};

/// Cuts the inside of a flat outline into triangles. The outline may cross itself: new vertices are made there, and the even-odd rule tells
/// what is inside.
OutlineParts triangulate(ArrayList<Vertex3D*> const& outline, VertexList3D& vertices);

}
