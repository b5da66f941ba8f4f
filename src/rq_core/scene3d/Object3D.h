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

/// Whatever stands in a scene: groups, figures and lights. The factory makes them in the scene's root group, and whoever holds an object
/// deletes it. One thread at a time.
class Object3D : public Object2 {
public:
    explicit Object3D(Scene3D& scene)
        : m_scene(scene)
    {
    }
    Object3D(Object3D const&) = delete;
    Object3D& operator=(Object3D const&) = delete;

    // The boxes in the world and in the view are computed once. They follow later changes only with `recalculate`.

    virtual Extents3D const& worldExtents(bool recalculate) = 0;
    virtual Extents3D const& alignedExtents(bool recalculate) = 0;
    /// Moves the object in the world. The view follows with the next projection.
    virtual void transform(Matrix3D& matrix) = 0;
    // These add what belongs to the object, in the order of the scene.
    virtual void collect(VertexSet3D& vertices) = 0;
    virtual void collect(ArrayList<Figure3D*>& figures) = 0;
    virtual void collect(ArrayList<Lightsource3D*>& lights) = 0;
    /// Cuts figures along a plane. True when anything was cut: the figures that were are gone, and their pieces stand in their place and
    /// are added to `pieces`, unless it is null.
    virtual bool bisect(Plane3D const& plane, ArrayList<Figure3D*>* pieces);
    /// Describes the object in the view if `aligned` is set, else in the world.
    virtual String const& toString(bool aligned) const = 0;
    String const& toString() const override { return toString(false); }

    void translate(float x, float y, float z);
    void scale(float xFactor, float yFactor, float zFactor);
    // In radians, around the axes of the world.
    void rotateX(float radians);
    void rotateY(float radians);
    void rotateZ(float radians);
    /// For diagnostics; nothing is kept.
    void setName(char const*) { }

    Scene3D& scene() const { return m_scene; }
    /// Null for an object that nobody holds, and for the root group.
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
