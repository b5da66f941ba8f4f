#pragma once

#include "rq_core/scene3d/Figure3D.h"

enum UQAlignPointtag : int;

namespace qel {

class TextObject;

/// A text that is held at a vertex and moves with it. It is always drawn flat on the page, as large as it is, and seen from everywhere; no
/// plane cuts it or covers it.
///
/// The caller keeps the text object, which must outlive the label. The boxes of a label tell how the text was laid out last: lay it out
/// before the scene is fitted into a rectangle, so that there is room for it.
class Label3D : public Figure3D {
public:
    /// The point `align` of the text's box lies at the anchor. The text no longer has a width to fit into.
    Label3D(Scene3D& scene, Vertex3D* anchor, UQAlignPointtag align, TextObject& text);

    Extents3D const& worldExtents(bool recalculate) override { return textExtents(m_worldExtents, m_anchor->world, recalculate); }
    Extents3D const& alignedExtents(bool recalculate) override { return textExtents(m_alignedExtents, m_anchor->aligned, recalculate); }
    using Figure3D::collect;
    void collect(VertexSet3D& vertices) override;
    using Figure3D::toString;
    String const& toString(bool aligned) const override;
    int vertexCount() const override { return 2; }
    /// The anchor, and the vertex that was one line of text above it when the label was made.
    Vertex3D const& vertexAt(int i) const override { return vertex(i); }
    Vertex3D& vertexAt(int i) override { return vertex(i); }
    int vertexRelationship() const override { return RELATION_IN_FRONT; }
    void render(TransformStack const* stack, UQVect& vect, UQText& text) override;

    /// How far the two vertices are apart in the view.
    float alignedHeight() const;

private:
    Vertex3D& vertex(int i) const;
    Extents3D const& textExtents(Extents3D& known, Point3D const& anchor, bool recalculate) const;

    Vertex3D* m_anchor;
    Vertex3D* m_top;
    UQAlignPointtag m_align;
    TextObject* m_text;
};

}
