/*
 * Grows a box to take in points and other boxes, coordinate by coordinate. A point is added as a
 * box whose two corners coincide, so both operators share one path, and the first box is copied as
 * it is.
 */
#include "rq_core/scene3d/Extents3D.h"

#include <algorithm>
#include <cmath>

namespace qel {

namespace {

void lower(float& min, float value)
{
    // A `min` that is NaN or infinite, which the first box can bring in, gives way to any finite
    // value: NaN and 5 give 5.
    if (std::isfinite(value) && !(value >= min && std::isfinite(min)))
        min = value;
}

void raise(float& max, float value)
{
    if (std::isfinite(value) && !(value <= max && std::isfinite(max)))
        max = value;
}

}

void Extents3D::lower(Point3D& min, Point3D const& point)
{
    qel::lower(min.x, point.x);
    qel::lower(min.y, point.y);
    qel::lower(min.z, point.z);
}

void Extents3D::raise(Point3D& max, Point3D const& point)
{
    qel::raise(max.x, point.x);
    qel::raise(max.y, point.y);
    qel::raise(max.z, point.z);
}

float Extents3D::farthest() const
{
    auto const size = [](float coordinate) { return std::isfinite(coordinate) ? std::abs(coordinate) : 0; };
    return std::max({size(min.x), size(min.y), size(min.z), size(max.x), size(max.y), size(max.z)});
}

Extents3D& Extents3D::operator+=(Extents3D const& other)
{
    if (!other.valid)
        return *this;
    if (!valid)
        return *this = other;
    lower(min, other.min);
    raise(max, other.max);
    return *this;
}

Extents3D& Extents3D::operator+=(Point3D const& point)
{
    return *this += Extents3D{point, point, true};
}

}
