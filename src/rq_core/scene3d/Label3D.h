#pragma once

#include "rq_core/scene3d/Figure3D.h"

enum UQAlignPointtag : int;

namespace qel {

class TextObject;

/// A text that moves with a vertex. It is drawn flat on the page and at its own size, and FigureSet3D::bspSort() puts it in front of all
/// other figures.
///
/// The text object stays yours and must outlive the label. Lay it out before you render the scene, so that the scene leaves room for it:
/// the boxes of a label tell how large its text was when it was last laid out.
class Label3D : public Figure3D {
public:
    /// The point `align` of the text's box will lie at the anchor. The text loses its width, so its lines aren't broken any more.
    Label3D(Scene3D& scene, Vertex3D* anchor, UQAlignPointtag align, TextObject& text);

    Extents3D const& worldExtents(bool recalculate) override { return textExtents(m_worldExtents, m_anchor->world, recalculate); }
    Extents3D const& alignedExtents(bool recalculate) override { return textExtents(m_alignedExtents, m_anchor->aligned, recalculate); }
    using Figure3D::collect;
    void collect(VertexSet3D& vertices) override;
    using Figure3D::toString;
    String const& toString(bool aligned) const override;
    int vertexCount() const override { return 2; }
    /// 0 is the anchor. 1 lies above it, as far as the text was high when the label was made.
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
