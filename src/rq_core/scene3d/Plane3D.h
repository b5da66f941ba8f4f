#pragma once

#include "rq_core/scene3d/Vertex3D.h"

namespace qel {

/// The plane of a flat figure. It goes through three vertices, which must outlive it, and faces the side from which they run
/// counter-clockwise.
class Plane3D {
public:
    /// Throws code 15 when the vertices lie on one line.
    Plane3D(Vertex3D& a, Vertex3D& b, Vertex3D& c);

    /// After the vertices were moved in the world. False when they lie on one line now: then the plane stays as it was.
    bool calculateWorldNormal();
    /// After a projection. False when the plane has no normal there: then it is seen from neither side.
    bool calculateAlignedNormal();
    /// Whether the plane faces against `view`; the view vector (0, 0, 1) points to the viewer.
    bool isVisible(Point3D const& view, bool aligned) const;
    /// The distance of a point of the world, negative behind the plane.
    float distanceOf(Point3D const& point) const { return Point3D::dotProduct(normal.world, point) - d; }
    /// The terms of a x + b y + c z + d = 0.
    void calculatePlaneParams(float* a, float* b, float* c, float* d, bool aligned) const;
    /// Code 15 unless `i` is 0, 1 or 2.
    Vertex3D& vertexAt(int i) const;
    /// The same plane, seen from behind. The vertices stay.
    Plane3D turnedRound() const;

    /// As Point3D::calculateNormal(), which starts at `b` when rounding spoils the first try.
    static bool calculateNormal(Point3D const& a, Point3D const& b, Point3D const& c, Point3D& normal);

    Vertex3D* p0;
    Vertex3D* p1;
    Vertex3D* p2;
    Vertex3D normal; ///< Its points are the normals in the world and in the view; the latter has the length 0 before any projection.
    float d;         ///< A point of the world lies on the plane when its product with the normal is this.
};

}
