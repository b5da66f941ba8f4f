/*
 * Builds up 4 x 4 matrices step by step and applies them to points. Points count as rows, with the
 * shift in the last row of the matrix, and each step is multiplied on the right, so steps act in
 * the order of the calls.
 */
#include "rq_core/scene3d/Matrix3D.h"

#include "rq_core/iface/SharedRecords.h"
#include "rq_core/util/Math.h"
#include "rq_core/util/Truncate.h"

#include <cstring>

namespace qel {

void Matrix3D::dotProduct(float const (*a)[4], float const (*b)[4], float (*out)[4])
{
    // `out` may be `a` or `b`, as in operator*=, so the result is built aside and copied at the
    // end.
    float product[4][4];
    for (int i = 0; i < 4; ++i) {
        for (int j = 0; j < 4; ++j)
            product[i][j] = a[i][0] * b[0][j] + a[i][1] * b[1][j] + a[i][2] * b[2][j] + a[i][3] * b[3][j];
    }
    std::memcpy(out, product, sizeof product);
}

Matrix3D& Matrix3D::operator*=(Matrix3D const& other)
{
    dotProduct(*this, other, *this);
    return *this;
}

// Moving by 10 and then scaling by 2 takes x = 1 to 22; the other way round gives 12.
void Matrix3D::translate(float x, float y, float z)
{
    *this *= Matrix3D{{{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {x, y, z, 1}}};
}

void Matrix3D::scale(float xFactor, float yFactor, float zFactor)
{
    *this *= Matrix3D{{{xFactor, 0, 0, 0}, {0, yFactor, 0, 0}, {0, 0, zFactor, 0}, {0, 0, 0, 1}}};
}

// A positive quarter turn takes the y axis to the z axis.
void Matrix3D::rotateX(float radians)
{
    if (radians == 0)
        return;
    float const c = Math::cos(radians);
    float const s = Math::sin(radians);
    *this *= Matrix3D{{{1, 0, 0, 0}, {0, c, s, 0}, {0, -s, c, 0}, {0, 0, 0, 1}}};
}

// A positive quarter turn takes the z axis to the x axis.
void Matrix3D::rotateY(float radians)
{
    if (radians == 0)
        return;
    float const c = Math::cos(radians);
    float const s = Math::sin(radians);
    *this *= Matrix3D{{{c, 0, -s, 0}, {0, 1, 0, 0}, {s, 0, c, 0}, {0, 0, 0, 1}}};
}

// A positive quarter turn takes the x axis to the y axis.
void Matrix3D::rotateZ(float radians)
{
    if (radians == 0)
        return;
    float const c = Math::cos(radians);
    float const s = Math::sin(radians);
    *this *= Matrix3D{{{c, s, 0, 0}, {-s, c, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}}};
}

void Matrix3D::transformPoint(int* x, int* y, int* z) const
{
    // Goes through float, so whole numbers beyond 16777216 may lose their last digits.
    Point3D point{static_cast<float>(*x), static_cast<float>(*y), static_cast<float>(*z)};
    transformPoint(point, point);
    *x = truncateTo<int>(point.x);
    *y = truncateTo<int>(point.y);
    *z = truncateTo<int>(point.z);
}

void Matrix3D::transformPoint(Point3D const& point, GDIPOINTtag& out) const
{
    Point3D image;
    transformPoint(point, image);
    // The depth is dropped.
    out = {truncateTo<int>(image.x), truncateTo<int>(image.y)};
}

void Matrix3D::transformPoints(Point3D const* in, Point3D* out, int count) const
{
    for (int i = 0; i < count; ++i)
        transformPoint(in[i], out[i]);
}

void Matrix3D::transformPoints(Point3D const* in, GDIPOINTtag* out, int count) const
{
    for (int i = 0; i < count; ++i)
        transformPoint(in[i], out[i]);
}

}
