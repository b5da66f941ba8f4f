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

/// Cuts what lies inside a flat outline into triangles. Where the outline crosses itself it goes round several areas, and the crossings
/// become new vertices.
std::vector<OutlineTriangle> triangulate(ArrayList<Vertex3D*> const& outline, VertexList3D& vertices);

}
