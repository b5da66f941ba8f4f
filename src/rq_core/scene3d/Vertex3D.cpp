/*
 * Puts a vertex in perspective, relates it to a plane and writes it as text. Perspective changes
 * the aligned point, while the relation comes from the world point.
 */
#include "rq_core/scene3d/Vertex3D.h"

#include "rq_core/scene3d/Plane3D.h"
#include "rq_core/util/String.h"

namespace qel {

void Vertex3D::applyPerspective(float centreX, float centreY, float distance)
{
    // With a distance of 100, a point at z = 100 gets the factor 0.5, and one at z = 0 gets 1.
    float const factor = distance / (aligned.z + distance);
    aligned.x = (aligned.x - centreX) * factor;
    aligned.y = (aligned.y - centreY) * factor;
}

int Vertex3D::relationshipTo(Plane3D const& plane) const
{
    return relationAt(plane.distanceOf(world));
}

void Vertex3D::toString(String& text) const
{
    text.append("{w=");
    world.toString(text);
    text.append(";a=");
    aligned.toString(text);
    text.append("}");
}

}
