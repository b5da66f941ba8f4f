/*
 * Puts each simple movement into a fresh identity matrix and hands it to the virtual transform(),
 * so a derived class needs only one place that moves its geometry.
 */
#include "rq_core/scene3d/Object3D.h"

#include "rq_core/scene3d/Matrix3D.h"
#include "rq_core/scene3d/Vertex3D.h"
#include "rq_core/scene3d/VertexSet3D.h"

namespace qel {

bool Object3D::bisect(Plane3D const&, ArrayList<Figure3D*>*)
{
    return false;
}

void Object3D::translate(float x, float y, float z)
{
    Matrix3D matrix;
    matrix.translate(x, y, z);
    transform(matrix);
}

void Object3D::scale(float xFactor, float yFactor, float zFactor)
{
    Matrix3D matrix;
    matrix.scale(xFactor, yFactor, zFactor);
    transform(matrix);
}

void Object3D::rotateX(float radians)
{
    Matrix3D matrix;
    matrix.rotateX(radians);
    transform(matrix);
}

void Object3D::rotateY(float radians)
{
    Matrix3D matrix;
    matrix.rotateY(radians);
    transform(matrix);
}

void Object3D::rotateZ(float radians)
{
    Matrix3D matrix;
    matrix.rotateZ(radians);
    transform(matrix);
}

void Object3D::transformVertices(Matrix3D const& matrix)
{
    VertexSet3D vertices;
    collect(vertices);
    // Only the world coordinates change here. A plane keeps its old normal and `d` until
    // calculateWorldNormal() runs.
    vertices.forEach([&](Vertex3D& vertex) { vertex.world *= matrix; });
}

}
