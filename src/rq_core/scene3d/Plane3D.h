#pragma once

#include "rq_core/scene3d/Vertex3D.h"

namespace qel {

/// The plane through three vertices, which must outlive it. In views with `flipY` it faces to the side from which they run clockwise.
class Plane3D {
public:
    /// Throws code 15 when the vertices lie on one line.
    Plane3D(Vertex3D& a, Vertex3D& b, Vertex3D& c);

    /// Call it after the vertices have moved in the world. False, and the plane stays as it was, when they lie on one line now.
    bool calculateWorldNormal();
    /// Call it after a projection. False when the vertices lie on one line in the view; then no side of the plane is seen.
    bool calculateAlignedNormal();
    /// Whether the plane faces to where `view` points: VIEW_VECTOR points to the viewer. `aligned` asks for the plane in the view.
    bool isVisible(Point3D const& view, bool aligned) const;
    /// The distance of a point of the world, negative behind the plane.
    float distanceOf(Point3D const& point) const { return Point3D::dotProduct(normal.world, point) - d; }
    /// The terms of a x + b y + c z + d = 0.
    void calculatePlaneParams(float* a, float* b, float* c, float* d, bool aligned) const;
    /// Code 15 unless `i` is 0, 1 or 2.
    Vertex3D& vertexAt(int i) const;
    /// The same plane, facing to the other side. The order of its vertices stays.
    Plane3D turnedRound() const;

    /// As Point3D::calculateNormal(), but tries a second time from `b`, since rounding may spoil the first try.
    static bool calculateNormal(Point3D const& a, Point3D const& b, Point3D const& c, Point3D& normal);

    Vertex3D* p0;
    Vertex3D* p1;
    Vertex3D* p2;
    Vertex3D normal; ///< The normals in the world and in the view. That in the view is (0, 0, 0) before any projection.
    float d;         ///< The distance of the plane from the origin, along its normal.
};

}
