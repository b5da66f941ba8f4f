#pragma once

namespace qel {

class Matrix3D;
class String;

/// A point or a vector in space, in single precision.
class Point3D {
public:
    float x = 0;
    float y = 0;
    float z = 0;

    constexpr bool operator==(Point3D const& other) const = default;
    constexpr Point3D& operator+=(Point3D const& other) { return *this = {x + other.x, y + other.y, z + other.z}; }
    constexpr Point3D& operator-=(Point3D const& other) { return *this = {x - other.x, y - other.y, z - other.z}; }
    constexpr Point3D& operator*=(float factor) { return *this = {x * factor, y * factor, z * factor}; }
    constexpr Point3D& operator/=(float divisor) { return *this = {x / divisor, y / divisor, z / divisor}; }
    /// Moves the point as the matrix says.
    Point3D& operator*=(Matrix3D const& matrix);

    static constexpr float dotProduct(Point3D const& a, Point3D const& b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
    static constexpr Point3D crossProduct(Point3D const& a, Point3D const& b)
    {
        return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
    }

    /// False when a coordinate is not a number, or so large that distances to it can't be computed.
    bool isFinite() const;
    float vectorLength() const;
    /// In spite of its name the distance to `other`, as distanceToPoint().
    float vectorLength(Point3D const& other) const;
    float distanceToPoint(Point3D const& other) const { return vectorLength(other); }
    /// Makes the length 1. False for a vector of length 0, which stays.
    bool normalize();
    /// The unit vector on the plane through three points, in the direction of the cross product of b - a and c - a. False, and the vector
    /// (0, 0, 0), when they lie on one line.
    static bool calculateNormal(Point3D const& a, Point3D const& b, Point3D const& c, Point3D& normal);

    /// 0 to pi; not a number for a vector of length 0.
    float angleToVector(Point3D const& other) const;
    /// Signed; `normal` has the length 1.
    float distanceToPlane(Point3D const& onPlane, Point3D const& normal) const;
    float distanceToPlane(Point3D const& a, Point3D const& b, Point3D const& c) const;
    /// The angle between the vector and the plane of x and z.
    float phi() const;
    /// The angle between the x axis and the vector in the plane of x and z. 0 when x is 0.
    float psi() const;
    /// The angle at this point between `a` and `b`. It is negative when the way from `a` to `b` is counter-clockwise in x and y.
    float vertexAngle(Point3D const& a, Point3D const& b) const;
    /// False on the edges of the triangle.
    bool inTriangle(Point3D const& a, Point3D const& b, Point3D const& c) const;

    /// How a segment meets a plane.
    enum Crossing : int {
        CROSSING_NONE = 0,     ///< they are parallel
        CROSSING_AT_START = 2, ///< or before it
        CROSSING_AT_END = 3,   ///< or behind it
        CROSSING_BETWEEN = 4,
    };
    /// Writes to `out` where the segment from `a` to `b` meets the plane through three points, and returns the Crossing. A crossing close
    /// to an end or beyond it counts as that end. With CROSSING_NONE `out` stays as it was.
    static int intersectionPoint(
        Point3D const& a, Point3D const& b, Point3D const& plane1, Point3D const& plane2, Point3D const& plane3, Point3D& out);
    /// Finds the points where two lines come closest. True when each lies within its segment. For parallel lines it is false, and the
    /// points stay as they were.
    static bool closestPointOfApproach(
        Point3D const& a0, Point3D const& a1, Point3D const& b0, Point3D const& b1, Point3D& onA, Point3D& onB);
    /// True when two segments meet exactly; otherwise `out` stays as it was.
    static bool intersectionPoint(Point3D const& a0, Point3D const& a1, Point3D const& b0, Point3D const& b1, Point3D& out);

    /// Appends "(1,-2,3)". Fractions are cut off, and for numbers beyond 2,000,000,000 it appends "+LARGEVAL" or "-LARGEVAL".
    void toString(String& text) const;
};
static_assert(sizeof(Point3D) == 12);

constexpr Point3D operator+(Point3D a, Point3D const& b)
{
    return a += b;
}
constexpr Point3D operator-(Point3D a, Point3D const& b)
{
    return a -= b;
}
constexpr Point3D operator*(Point3D vector, float factor)
{
    return vector *= factor;
}
constexpr Point3D operator/(Point3D vector, float divisor)
{
    return vector /= divisor;
}

/// A point of a flat outline.
struct Point2Dtag {
    float x;
    float y;

    bool operator==(Point2Dtag const&) const = default;
};
static_assert(sizeof(Point2Dtag) == 8);

// A point seen along one axis.

inline void projectX(Point3D const& point, Point2Dtag& out)
{
    out = {point.z, point.y};
}
inline void projectY(Point3D const& point, Point2Dtag& out)
{
    out = {point.x, point.z};
}
inline void projectZ(Point3D const& point, Point2Dtag& out)
{
    out = {point.x, point.y};
}

}
