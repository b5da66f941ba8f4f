#pragma once

#include "rq_core/scene3d/Point3D.h"
#include "rq_core/scene3d/Relation.h"

namespace qel {

class Plane3D;

/// A corner of figures: where it is in the world, and where the last projection has placed it in the view.
class Vertex3D {
public:
    Vertex3D() = default;
    Vertex3D(float x, float y, float z)
        : world{x, y, z}
    {
    }
    /// The copy has no relation.
    Vertex3D(Vertex3D const& other)
        : world(other.world)
        , aligned(other.aligned)
    {
    }
    /// Leaves the relation as it is.
    Vertex3D& operator=(Vertex3D const& other)
    {
        world = other.world;
        aligned = other.aligned;
        return *this;
    }

    /// Puts the aligned point in perspective, as seen from z = -distance. The centre becomes (0, 0), and points farther away come closer to
    /// it.
    void applyPerspective(float centreX, float centreY, float distance);
    /// The Relation of the world point to a plane. `relation` stays as it is.
    int relationshipTo(Plane3D const& plane) const;
    /// Appends "{w=(1,2,3);a=(40,-7,3)}".
    void toString(String& text) const;

    Point3D world;
    Point3D aligned;                 ///< after the view and its perspective
    int relation = RELATION_UNKNOWN; ///< to a plane of your choice; read by Figure3D::vertexRelationship()
};
static_assert(sizeof(Vertex3D) == 28);

}
