/*
 * Describes a plane by three borrowed vertices and by the normals and `d` computed from them.
 * These values are stored, not derived on demand, so they go stale when a vertex moves. The world
 * normal and `d` are renewed together, the normal in the view separately.
 */
#include "rq_core/scene3d/Plane3D.h"

#include "rq_core/util/Exception.h"

namespace qel {

Plane3D::Plane3D(Vertex3D& a, Vertex3D& b, Vertex3D& c)
    : p0(&a)
    , p1(&b)
    , p2(&c)
{
    if (!calculateWorldNormal())
        throw Exception(ERR_INVALID_ARGUMENT, "Plane3D: Unable to calculate normal vector");
}

bool Plane3D::calculateNormal(Point3D const& a, Point3D const& b, Point3D const& c, Point3D& normal)
{
    // The order b, c, a is a rotation of a, b, c, so the second try yields the same direction.
    return Point3D::calculateNormal(a, b, c, normal) || Point3D::calculateNormal(b, c, a, normal);
}

bool Plane3D::calculateWorldNormal()
{
    // A local is needed because a failed calculateNormal() writes (0, 0, 0) to its result.
    Point3D newNormal;
    if (!calculateNormal(p0->world, p1->world, p2->world, newNormal))
        return false;
    normal.world = newNormal;
    d = Point3D::dotProduct(newNormal, p0->world);
    return true;
}

bool Plane3D::calculateAlignedNormal()
{
    return calculateNormal(p0->aligned, p1->aligned, p2->aligned, normal.aligned);
}

bool Plane3D::isVisible(Point3D const& view, bool aligned) const
{
    return Point3D::dotProduct(view, aligned ? normal.aligned : normal.world) > 0;
}

void Plane3D::calculatePlaneParams(float* a, float* b, float* c, float* constant, bool aligned) const
{
    // The terms are not scaled to a unit normal, and the constant has the opposite sign of the
    // member `d`. For (0,0,5), (1,0,5), (0,1,5) they are 0, 0, 1 and -5, while `d` is 5.
    auto const& [x0, y0, z0] = aligned ? p0->aligned : p0->world;
    auto const& [x1, y1, z1] = aligned ? p1->aligned : p1->world;
    auto const& [x2, y2, z2] = aligned ? p2->aligned : p2->world;
    *a = y0 * (z1 - z2) + y1 * (z2 - z0) + y2 * (z0 - z1);
    *b = z0 * (x1 - x2) + z1 * (x2 - x0) + z2 * (x0 - x1);
    *c = x0 * (y1 - y2) + x1 * (y2 - y0) + x2 * (y0 - y1);
    *constant = -(x0 * (y1 * z2 - y2 * z1) + x1 * (y2 * z0 - y0 * z2) + x2 * (y0 * z1 - y1 * z0));
}

Vertex3D& Plane3D::vertexAt(int i) const
{
    switch (i) {
    case 0:
        return *p0;
    case 1:
        return *p1;
    case 2:
        return *p2;
    default:
        throw Exception(ERR_INVALID_ARGUMENT, "Index is out of range");
    }
}

Plane3D Plane3D::turnedRound() const
{
    // Since the vertices keep their order, calculating the normals of the result again would undo
    // the turn.
    Plane3D turned = *this;
    turned.normal.world *= -1;
    turned.normal.aligned *= -1;
    turned.d = -d;
    return turned;
}

}
