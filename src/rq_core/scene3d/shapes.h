#pragma once

#include "rq_core/scene3d/Point3D.h"

namespace qel {

class Element3D;
class Factory3D;
class Style3D;
class Vertex3D;

// Helpers for the makers of flat shapes and solids.

/// The axes of a plane, in the order in which sizes are given.
struct PlaneAxes {
    float Point3D::* first;
    float Point3D::* second;
};
constexpr PlaneAxes XY_AXES{&Point3D::x, &Point3D::y};
constexpr PlaneAxes XZ_AXES{&Point3D::x, &Point3D::z};
constexpr PlaneAxes YZ_AXES{&Point3D::y, &Point3D::z};

constexpr Point3D moved(Point3D point, float Point3D::* axis, float distance)
{
    point.*axis += distance;
    return point;
}
constexpr Point3D moved(Point3D const& point, PlaneAxes const& axes, float first, float second)
{
    return moved(moved(point, axes.first, first), axes.second, second);
}

/// Throws code 15: "Factory3D::createSphere: radius must not be zero".
[[noreturn]] void refuseZero(char const* maker, char const* what);

// These add a face to a solid. One without an area is left out, so that a value of 0 doesn't end in an exception.

void addFace(Element3D& solid, Vertex3D& a, Vertex3D& b, Vertex3D& c, Style3D& style);
void addFace(Element3D& solid, Vertex3D& a, Vertex3D& b, Vertex3D& c, Vertex3D& d, Style3D& style);

/// A copy of the style without its line, or the style itself if it has none. Figures are outlined in their fill then.
Style3D& styleWithoutPen(Factory3D& factory, Style3D& style);

}
