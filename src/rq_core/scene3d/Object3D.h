#pragma once

#include "rq_core/scene3d/Extents3D.h"
#include "rq_core/util/ArrayList.h"
#include "rq_core/util/Object.h"

namespace qel {

class ComplexObject3D;
class Figure3D;
class Lightsource3D;
class Matrix3D;
class Plane3D;
class Scene3D;
class VertexSet3D;

/// A group, a figure or a light of a scene. Factory3D makes them, and the group that an object is in deletes it. One thread at a time.
class Object3D : public Object2 {
public:
    explicit Object3D(Scene3D& scene)
        : m_scene(scene)
    {
    }
    Object3D(Object3D const&) = delete;
    Object3D& operator=(Object3D const&) = delete;

    // The boxes around the object, in the world and in the view. They are computed once: pass true after anything was moved or added.

    virtual Extents3D const& worldExtents(bool recalculate) = 0;
    virtual Extents3D const& alignedExtents(bool recalculate) = 0;
    /// Moves the object in the world. The view follows with the next projection.
    virtual void transform(Matrix3D& matrix) = 0;
    // These add all vertices, figures or lights of the object to a list, in the order of the scene.
    virtual void collect(VertexSet3D& vertices) = 0;
    virtual void collect(ArrayList<Figure3D*>& figures) = 0;
    virtual void collect(ArrayList<Lightsource3D*>& lights) = 0;
    /// Replaces triangles that cross a plane by pieces on either side of it, and deletes them. The pieces are also added to `pieces`,
    /// unless that is null. False when nothing was cut.
    virtual bool bisect(Plane3D const& plane, ArrayList<Figure3D*>* pieces);
    /// Describes the object with its coordinates in the view if `aligned` is set, else in the world.
    virtual String const& toString(bool aligned) const = 0;
    String const& toString() const override { return toString(false); }

    void translate(float x, float y, float z);
    /// From the origin of the world, so what lies elsewhere is moved, too.
    void scale(float xFactor, float yFactor, float zFactor);
    // Around the axes of the world, in radians.
    void rotateX(float radians);
    void rotateY(float radians);
    void rotateZ(float radians);
    /// Does nothing.
    void setName(char const*) { }

    Scene3D& scene() const { return m_scene; }
    /// The group or element that the object is in. Null for the root group, and after removeObject().
    ComplexObject3D* parent() const { return m_parent; }
    Object3D* previous() const { return m_previous; }
    Object3D* next() const { return m_next; }

protected:
    /// Moves each of the object's vertices once, however many figures share it.
    void transformVertices(Matrix3D const& matrix);

private:
    friend class ComplexObject3D;

    Scene3D& m_scene;
    ComplexObject3D* m_parent = nullptr;
    Object3D* m_previous = nullptr;
    Object3D* m_next = nullptr;
};

}
