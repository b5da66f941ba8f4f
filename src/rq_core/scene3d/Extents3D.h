#pragma once

#include "rq_core/scene3d/Point3D.h"

namespace qel {

/// The box around points. Coordinates that are infinite or no numbers don't count: one damaged figure must not shrink the others to
/// nothing.
class Extents3D {
public:
    Point3D min;
    Point3D max;
    bool valid = false; ///< False while nothing was added.

    void reset() { *this = Extents3D(); }
    Extents3D& operator+=(Extents3D const& other);
    Extents3D& operator+=(Point3D const& point);

    /// The distance of the farthest side from the origin.
    float farthest() const;

    /// Lowers each coordinate of `min` that is above that of `point`.
    static void lower(Point3D& min, Point3D const& point);
    /// Raises each coordinate of `max` that is below that of `point`.
    static void raise(Point3D& max, Point3D const& point);
};

}
