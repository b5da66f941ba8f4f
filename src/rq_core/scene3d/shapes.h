#pragma once

#include "rq_core/scene3d/Point3D.h"

namespace qel {

class Element3D;
class Factory3D;
class Style3D;
class Vertex3D;

// What the makers of flat shapes and solids share.

/// The axes of a plane, in the order in which sizes are given.
struct PlaneAxes {
    float Point3D::*first;
    float Point3D::*second;
};
constexpr PlaneAxes XY_AXES{&Point3D::x, &Point3D::y};
constexpr PlaneAxes XZ_AXES{&Point3D::x, &Point3D::z};
constexpr PlaneAxes YZ_AXES{&Point3D::y, &Point3D::z};

constexpr Point3D moved(Point3D point, float Point3D::*axis, float distance)
{
    point.*axis += distance;
    return point;
}
constexpr Point3D moved(Point3D const& point, PlaneAxes const& axes, float first, float second)
{
    return moved(moved(point, axes.first, first), axes.second, second);
}

/// Code 15 for a maker that got 0 where that makes no shape.
[[noreturn]] void refuseZero(char const* maker, char const* what);

/// Adds a face to a solid. One without an area is left out: a value of 0 must not cost the chart.
void addFace(Element3D& solid, Vertex3D& a, Vertex3D& b, Vertex3D& c, Style3D& style);
void addFace(Element3D& solid, Vertex3D& a, Vertex3D& b, Vertex3D& c, Vertex3D& d, Style3D& style);
/// The same style, which outlines figures in their own fill.
Style3D& styleWithoutPen(Factory3D& factory, Style3D& style);

}
