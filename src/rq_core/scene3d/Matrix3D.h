#pragma once

#include "rq_core/scene3d/Point3D.h"

struct GDIPOINTtag;

namespace qel {

/// Moves, scales and turns points. Each operation works on what the ones before it have made. Angles are radians.
class Matrix3D {
public:
    /// m[row][column]. A point is a row that is multiplied from the left, so row 3 moves it. Column 3 has no effect on points.
    float m[4][4] = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}};

    void setIdentity() { *this = Matrix3D(); }
    void translate(float x, float y, float z);
    void scale(float xFactor, float yFactor, float zFactor);
    /// From the y axis towards the z axis.
    void rotateX(float radians);
    /// From the z axis towards the x axis.
    void rotateY(float radians);
    /// From the x axis towards the y axis.
    void rotateZ(float radians);
    Matrix3D& operator*=(Matrix3D const& other);

    /// out = a * b; `out` may be one of them.
    static void dotProduct(float const (*a)[4], float const (*b)[4], float (*out)[4]);
    static void dotProduct(Matrix3D const& a, Matrix3D const& b, Matrix3D& out) { dotProduct(a.m, b.m, out.m); }

    // `out` may be the point itself. Whole coordinates lose their fraction.

    void transformPoint(Point3D const& point, Point3D& out) const
    {
        auto const image = [&](int i) { return m[0][i] * point.x + m[1][i] * point.y + m[2][i] * point.z + m[3][i]; };
        out = {image(0), image(1), image(2)};
    }
    void transformPoint(int* x, int* y, int* z) const;
    void transformPoint(Point3D const& point, GDIPOINTtag& out) const;
    void transformPoints(Point3D const* in, Point3D* out, int count) const;
    void transformPoints(Point3D const* in, GDIPOINTtag* out, int count) const;
};

}
