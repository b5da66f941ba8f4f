#pragma once

#include "rq_core/scene3d/Object3D.h"

namespace qel {

/// An object that consists of others, its children. It owns them.
class ComplexObject3D : public Object3D {
public:
    using Object3D::Object3D;
    ~ComplexObject3D() override;

    Extents3D const& worldExtents(bool recalculate) override;
    Extents3D const& alignedExtents(bool recalculate) override;
    void transform(Matrix3D& matrix) override { transformVertices(matrix); }
    using Object3D::collect;
    bool bisect(Plane3D const& plane, ArrayList<Figure3D*>* pieces) override;
    using Object3D::toString;

    // These take an object out of the group that it is in and add it here. Code 15, and nothing changes, when it is in an element, or when
    // this is the object itself or lies inside it.

    /// As the last child.
    void addObject(Object3D& object);
    /// Before the child at `index`, or at the ends when there is none.
    void insertObject(int index, Object3D& object);
    /// `after` is another child.
    void insertObjectAfter(Object3D& after, Object3D& object);

    /// Takes out a child. It is yours then: add it elsewhere or delete it.
    void removeObject(Object3D& object);

    int childCount() const { return m_childCount; }
    Object3D* firstChild() const { return m_firstChild; }
    Object3D* lastChild() const { return m_lastChild; }

protected:
    void collectChildren(auto& out) const
    {
        for (Object3D* child = m_firstChild; child; child = child->next())
            child->collect(out);
    }
    String const& describe(char const* name, bool aligned) const;

private:
    Extents3D const& addUp(Extents3D& sum, bool recalculate, Extents3D const& (Object3D::*extentsOf)(bool));
    /// Takes an object that is to be added here out of its group.
    void takeOut(Object3D& object);
    /// Adds an object that is in no group before the child `next`, or at the end for null.
    void link(Object3D& object, Object3D* next);

    int m_childCount = 0;
    Object3D* m_firstChild = nullptr;
    Object3D* m_lastChild = nullptr;
    Extents3D m_worldExtents;
    Extents3D m_alignedExtents;
};

/// A part of the scene. Objects may be moved from one group to another.
class Group3D : public ComplexObject3D {
public:
    using ComplexObject3D::ComplexObject3D;

    void collect(VertexSet3D& vertices) override { collectChildren(vertices); }
    void collect(ArrayList<Figure3D*>& figures) override { collectChildren(figures); }
    void collect(ArrayList<Lightsource3D*>& lights) override { collectChildren(lights); }
    using ComplexObject3D::toString;
    String const& toString(bool aligned) const override { return describe("Group3D", aligned); }
};

/// Figures that belong together, such as the sides of a solid. Only removeObject() takes them out. Lights in an element don't shine.
class Element3D : public ComplexObject3D {
public:
    using ComplexObject3D::ComplexObject3D;

    void collect(VertexSet3D& vertices) override { collectChildren(vertices); }
    void collect(ArrayList<Figure3D*>& figures) override { collectChildren(figures); }
    void collect(ArrayList<Lightsource3D*>&) override { }
    using ComplexObject3D::toString;
    String const& toString(bool aligned) const override { return describe("Element3D", aligned); }
};

}
