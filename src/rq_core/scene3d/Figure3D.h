#pragma once

#include "rq_core/scene3d/Object3D.h"
#include "rq_core/scene3d/Plane3D.h"

#include <memory>

struct GDIPOINTtag;

namespace qel {

class Element3D;
class Style3D;
class TransformStack;
class Triangle3D;
class UQText;
class UQVect;

/// A shape of the scene that is drawn: a line, a flat area or a text. Its vertices belong to the factory, its style to the registry.
class Figure3D : public Object3D {
public:
    static constexpr int ALWAYS_VISIBLE = 1;
    static constexpr int NEVER_VISIBLE = -1;

    /// With the scene's default style, which draws nothing.
    explicit Figure3D(Scene3D& scene);
    Figure3D(Scene3D& scene, Style3D& style)
        : Object3D(scene)
        , m_style(&style)
    {
    }

    Extents3D const& worldExtents(bool recalculate) override;
    /// A new box also means a new normal of the plane in the view.
    Extents3D const& alignedExtents(bool recalculate) override;
    void transform(Matrix3D& matrix) override { transformVertices(matrix); }
    void collect(VertexSet3D& vertices) override;
    void collect(ArrayList<Figure3D*>& figures) override { figures.add(this); }
    void collect(ArrayList<Lightsource3D*>&) override { }
    using Object3D::toString;

    /// Makes the figure the base of a solid, whose top lies `direction` away. The solid is a new element, which then holds the figure. With
    /// `sidesWithoutPen` its sides have no outlines. Lines and texts throw code 18.
    virtual Element3D* extrude(Point3D const& direction, bool sidesWithoutPen);
    /// Replaces the figure by triangles and deletes it. They are also added to `triangles`, unless that is null. A triangle stays and adds
    /// itself. False, and nothing happens, when the figure can't be cut into triangles.
    virtual bool decompose(ArrayList<Triangle3D*>* triangles);
    virtual int vertexCount() const = 0;
    virtual Vertex3D const& vertexAt(int i) const = 0;
    virtual Vertex3D& vertexAt(int i) = 0;
    /// The Relation that follows from the `relation` of each vertex. Code 18 when a vertex has none.
    virtual int vertexRelationship() const;
    /// Draws the figure as the last projection has placed it. `stack` moves it on the page, and may be null.
    virtual void render(TransformStack const* stack, UQVect& vect, UQText& text) = 0;

    /// Code 15 when the figure has a plane already.
    Plane3D* createPlane(Vertex3D& a, Vertex3D& b, Vertex3D& c);
    /// Null for lines, texts, and polygons whose corners lie on one line.
    Plane3D* plane() const { return m_plane.get(); }
    Style3D& style() const { return *m_style; }
    /// `view` points to the viewer: VIEW_VECTOR.
    bool isVisible(Point3D const& view) const;
    /// The Relation of the figure to a plane in the world.
    int relationshipTo(Plane3D const& plane) const;
    /// Style, colours and visibility; for the pieces that take a figure's place.
    void copyAttributesFrom(Figure3D const& other);

    // Lowers or raises each coordinate of the second vertex, in the world and in the view, to that of the first.
    static void applyMin(Vertex3D const& vertex, Vertex3D& min);
    static void applyMax(Vertex3D const& vertex, Vertex3D& max);

protected:
    /// Writes to `out` where the vertices are drawn, but for missing values, and returns how many it wrote. `out` has room for all.
    int devicePoints(TransformStack const* stack, GDIPOINTtag* out) const;
    /// "Name:(1,2,3)->(4,5,6)" with all vertices, and a line end.
    String const& describe(char const* name, bool aligned) const;

    // Not valid until they are asked for.
    mutable Extents3D m_worldExtents;
    mutable Extents3D m_alignedExtents;

private:
    std::unique_ptr<Plane3D> m_plane;
    Style3D* m_style;

public:
    // The light that falls on the figure, and the light source that it reflects. Projection3D computes both.
    unsigned int litColor = 0xFFFFFF;
    unsigned int specularColor = 0;
    /// ALWAYS_VISIBLE or NEVER_VISIBLE. With any other value the figure is seen from one side, that to which its plane faces. An
    /// ALWAYS_VISIBLE figure has the light of that side on both sides, so it may look dark from behind.
    int visibility = 0;
};

}
