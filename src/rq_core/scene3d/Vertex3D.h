#pragma once

#include "rq_core/scene3d/Point3D.h"
#include "rq_core/scene3d/Relation.h"

namespace qel {

class Plane3D;

/// A corner of figures: where it was built and where it is drawn.
class Vertex3D {
public:
    Vertex3D() = default;
    Vertex3D(float x, float y, float z)
        : world{x, y, z}
    {
    }
    /// The copy isn't classified.
    Vertex3D(Vertex3D const& other)
        : world(other.world)
        , aligned(other.aligned)
    {
    }
    /// The relation stays.
    Vertex3D& operator=(Vertex3D const& other)
    {
        world = other.world;
        aligned = other.aligned;
        return *this;
    }

    /// Sees the aligned point from z = -distance: what is farther away comes closer to the centre, which becomes (0, 0).
    void applyPerspective(float centreX, float centreY, float distance);
    /// Behind, in front of or on the plane, by the world point. It isn't kept in `relation`.
    int relationshipTo(Plane3D const& plane) const;
    /// Appends "{w=(1,2,3);a=(40,-7,3)}".
    void toString(String& text) const;

    Point3D world;
    Point3D aligned;                 ///< after the view and its perspective
    int relation = RELATION_UNKNOWN; ///< to some plane; for Figure3D::vertexRelationship()
};
static_assert(sizeof(Vertex3D) == 28);

}
