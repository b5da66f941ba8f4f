#include "rq_core/scene3d/Extents3D.h"

#include <cmath>

namespace qel {

namespace {

void lower(float& min, float value)
{
    if (value < min || std::isnan(min))
        min = value;
}

void raise(float& max, float value)
{
    if (value > max || std::isnan(max))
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
