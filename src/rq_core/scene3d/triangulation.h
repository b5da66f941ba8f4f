#pragma once

#include "rq_core/util/ArrayList.h"

#include <vector>

namespace qel {

class Vertex3D;
class VertexList3D;

struct OutlineTriangle {
    Vertex3D* corners[3];
    unsigned int hiddenEdges; ///< as in Triangle3D: those that aren't on the outline
};

struct OutlineParts {
    std::vector<OutlineTriangle> triangles;
    std::vector<std::pair<Vertex3D*, Vertex3D*>> lines; ///< where the outline goes there and back, as an area chart does at zeros
};

/// Cuts what lies inside a flat outline, by the even-odd rule, into triangles. Where the outline crosses itself there are new vertices.
OutlineParts triangulate(ArrayList<Vertex3D*> const& outline, VertexList3D& vertices);

}
