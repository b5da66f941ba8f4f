#pragma once

#include <algorithm>

namespace qel {

/// On which side of a plane a vertex or a whole figure lies. The normal of the plane points to the front.
enum Relation : int {
    RELATION_BEHIND = -1,
    RELATION_SPANNING = 0, ///< figures only: some vertices behind the plane and some in front
    RELATION_IN_FRONT = 1,
    RELATION_ON_PLANE = 10,
    RELATION_UNKNOWN = 99, ///< not classified, or a figure without vertices
};

/// What lies closer to a plane than this is on it.
constexpr float PLANE_TOLERANCE = 0.001f;

/// The tolerance for a scene that reaches as far as `farthest` from the origin. Rounding errors grow with a scene, and in a small one
/// PLANE_TOLERANCE could be seen.
constexpr float planeTolerance(float farthest)
{
    return std::clamp(PLANE_TOLERANCE, farthest * 0.000001f, farthest * 0.00001f);
}

/// The relation of a vertex at this signed distance.
constexpr Relation relationAt(float distance, float tolerance = PLANE_TOLERANCE)
{
    if (distance < -tolerance)
        return RELATION_BEHIND;
    return distance > tolerance ? RELATION_IN_FRONT : RELATION_ON_PLANE;
}

/// The relation of a figure that has vertices on these sides.
constexpr Relation relationOfFigure(bool anyInFront, bool anyBehind)
{
    if (anyInFront)
        return anyBehind ? RELATION_SPANNING : RELATION_IN_FRONT;
    return anyBehind ? RELATION_BEHIND : RELATION_ON_PLANE;
}

}
