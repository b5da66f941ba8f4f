/*
 * Does the vector arithmetic and the geometric tests of the scene in floats, mostly from dot and
 * cross products. Input without a solution, such as points on one line or parallel lines, is
 * reported by the return value or gives a neutral result, not an exception. Callers that ignore
 * the return value of calculateNormal() rely on the zero vector it leaves behind.
 */
#include "rq_core/scene3d/Point3D.h"

#include "rq_core/scene3d/Matrix3D.h"
#include "rq_core/util/Math.h"
#include "rq_core/util/String.h"
#include "rq_core/util/Truncate.h"

#include <algorithm>
#include <cmath>

namespace qel {

namespace {

void appendCoordinateText(String& text, float value)
{
    // The limit lies within the range of a 32-bit int, so the truncated value fits.
    constexpr float LARGE = 2e9f;
    if (value < -LARGE)
        text.append("-LARGEVAL");
    else if (value > LARGE)
        text.append("+LARGEVAL");
    else
        text.appendInteger(truncateTo<int>(value));
}

}

Point3D& Point3D::operator*=(Matrix3D const& matrix)
{
    matrix.transformPoint(*this, *this);
    return *this;
}

bool Point3D::isFinite() const
{
    // The squares overflow before the coordinates do: from about 1.8e19 on, a single coordinate
    // makes the length infinite.
    return std::isfinite(vectorLength());
}

float Point3D::vectorLength() const
{
    return Math::sqrt(dotProduct(*this, *this));
}

float Point3D::vectorLength(Point3D const& other) const
{
    return (*this - other).vectorLength();
}

bool Point3D::normalize()
{
    float const length = vectorLength();
    // Also true for tiny vectors whose squares underflow, such as (1e-23, 0, 0).
    if (length == 0)
        return false;
    *this /= length;
    return true;
}

bool Point3D::calculateNormal(Point3D const& a, Point3D const& b, Point3D const& c, Point3D& normal)
{
    normal = crossProduct(a - b, a - c);
    if (normal.normalize())
        return true;
    // After an underflow the vector may still hold tiny values, so it is cleared explicitly.
    normal = {};
    return false;
}

float Point3D::angleToVector(Point3D const& other) const
{
    // Rounding may take the cosine of parallel vectors past 1.
    return Math::acos(std::clamp(dotProduct(*this, other) / (vectorLength() * other.vectorLength()), -1.0f, 1.0f));
}

float Point3D::distanceToPlane(Point3D const& onPlane, Point3D const& normal) const
{
    return dotProduct(normal, *this) - dotProduct(normal, onPlane);
}

float Point3D::distanceToPlane(Point3D const& a, Point3D const& b, Point3D const& c) const
{
    Point3D normal;
    // When the three points lie on one line the normal is (0, 0, 0), and the distance comes out as
    // 0.
    calculateNormal(a, b, c, normal);
    return distanceToPlane(a, normal);
}

float Point3D::phi() const
{
    float const length = vectorLength();
    return length == 0 ? 0 : Math::asin(y / length);
}

float Point3D::psi() const
{
    return x == 0 ? 0 : Math::atan2(z, x);
}

float Point3D::vertexAngle(Point3D const& a, Point3D const& b) const
{
    Point3D const toA = a - *this;
    Point3D const toB = b - *this;
    float const angle = toA.angleToVector(toB);
    // The size of the angle is measured in space, the sign comes from x and y alone. Seen from the
    // origin, (1,0,0) to (0,1,0) gives a product of 1 and so -pi/2.
    return toA.x * toB.y - toA.y * toB.x > 0 ? -angle : angle;
}

bool Point3D::inTriangle(Point3D const& a, Point3D const& b, Point3D const& c) const
{
    // Solves this = a + u * toC + w * toB. For a = (0,0,0), b = (4,0,0), c = (0,4,0) and the point
    // (1,1,0) both u and w are 64 / 256 = 0.25, which is inside. A point off the plane is judged
    // by its foot on the plane. With a denominator of 0 the last test fails.
    Point3D const toC = c - a;
    Point3D const toB = b - a;
    Point3D const toThis = *this - a;
    float const cc = dotProduct(toC, toC);
    float const cb = dotProduct(toC, toB);
    float const ct = dotProduct(toC, toThis);
    float const bb = dotProduct(toB, toB);
    float const bt = dotProduct(toB, toThis);
    float const denominator = cc * bb - cb * cb;
    float const u = (bb * ct - cb * bt) / denominator;
    float const w = (cc * bt - cb * ct) / denominator;
    return u > 0 && w > 0 && u + w < 1;
}

int Point3D::intersectionPoint(
    Point3D const& a, Point3D const& b, Point3D const& plane1, Point3D const& plane2, Point3D const& plane3, Point3D& out)
{
    Point3D normal;
    calculateNormal(plane1, plane2, plane3, normal);
    // Also 0 when the three points of the plane lie on one line, so that case is CROSSING_NONE,
    // too.
    float const denominator = dotProduct(b - a, normal);
    if (denominator == 0)
        return CROSSING_NONE;
    // The share of the way from `a` to `b`. From (0,0,0) to (0,0,10) the plane z = 4 gives 4 / 10
    // = 0.4.
    float const t = (dotProduct(normal, plane1) - dotProduct(normal, a)) / denominator;
    // An end is given back as it is: a + (b - a) is often not b.
    if (!(t > 0.0001f)) {
        // The negated test also brings a `t` that is not a number here.
        out = a;
        return CROSSING_AT_START;
    }
    if (t >= 0.9999f) {
        out = b;
        return CROSSING_AT_END;
    }
    Point3D const crossing = a + (b - a) * t;
    // On a short segment far from the origin, rounding can put the crossing exactly on an end
    // although `t` is between the limits.
    int const result = crossing == a ? CROSSING_AT_START : crossing == b ? CROSSING_AT_END : CROSSING_BETWEEN;
    out = crossing; // Last, since it may be one of the ends.
    return result;
}

bool Point3D::closestPointOfApproach(Point3D const& a0, Point3D const& a1, Point3D const& b0, Point3D const& b1, Point3D& onA, Point3D& onB)
{
    Point3D const alongA = a1 - a0;
    Point3D const alongB = b1 - b0;
    Point3D const between = a0 - b0;
    Point3D const normal = crossProduct(alongA, alongB);
    float const denominator = dotProduct(normal, normal);
    if (denominator == 0)
        return false;
    // `s` and `t` are shares of each segment. For (0,0,0) to (2,0,0) and (1,-1,3) to (1,1,3) both
    // are 8 / 16 = 0.5, and the points are (1,0,0) and (1,0,3).
    float const s = dotProduct(crossProduct(alongB, between), normal) / denominator;
    float const t = dotProduct(crossProduct(alongA, between), normal) / denominator;
    onA = alongA * s + a0;
    onB = alongB * t + b0;
    // The points are written even when this is false, because they belong to the endless lines.
    return s >= 0 && s <= 1 && t >= 0 && t <= 1;
}

bool Point3D::intersectionPoint(Point3D const& a0, Point3D const& a1, Point3D const& b0, Point3D const& b1, Point3D& out)
{
    Point3D onA;
    Point3D onB;
    if (!closestPointOfApproach(a0, a1, b0, b1, onA, onB) || onA != onB)
        return false;
    out = onA;
    return true;
}

void Point3D::toString(String& text) const
{
    text.append("(");
    appendCoordinateText(text, x);
    text.append(",");
    appendCoordinateText(text, y);
    text.append(",");
    appendCoordinateText(text, z);
    text.append(")");
}

}
