/*
 * Ties texts to vertices of a scene and works out how much room they take. A label has two
 * vertices: the anchor, where the text is drawn, and a second one above it that records the text's
 * height. Its boxes come from the text object's measured size, not from the vertices. The
 * labelLeft() group answers how far a text would reach before any label is made.
 */
#include "rq_core/scene3d/Label3D.h"

#include "rq_core/composition/TextObject.h"
#include "rq_core/geometry/align_point.h"
#include "rq_core/scene3d/Factory3D.h"
#include "rq_core/scene3d/Scene3D.h"
#include "rq_core/scene3d/VertexSet3D.h"
#include "rq_core/util/Geometry.h"
#include "rq_core/util/Math.h"
#include "rq_core/util/Truncate.h"

namespace qel {

namespace {

/// None for points on the baseline.
UQHorizAligntag labelSide(UQAlignPointtag align)
{
    // NOT_SET matches neither case in reach(), so a text on its baseline counts as reaching 0 to
    // both sides.
    return verticalOf(align) == UQVERTALIGN_BASELINE ? UQHORIZALIGN_NOT_SET : horizontalOf(align);
}

/// How far a text of this size reaches from its anchor to one of its edges.
float reach(int size, int anchor, int oppositeEdge, int middle)
{
    // For a width of 80, labelLeft() gets 80 when the anchor is the right edge, 40 when it is the
    // centre and 0 when it is the left edge. Halves are whole numbers: 81 gives 40.
    int const share = anchor == oppositeEdge ? size : anchor == middle ? size / 2 : 0;
    return static_cast<float>(share);
}

}

Label3D* Factory3D::createXYLabel(Point3D const& anchor, UQAlignPointtag align, TextObject& text, float)
{
    return make<Label3D>(m_vertexList.addVertex(anchor), align, text);
}

float Factory3D::labelLeft(TextObject& text, float x, UQAlignPointtag align)
{
    return x - reach(text.textBox().width(), labelSide(align), UQHORIZALIGN_RIGHT, UQHORIZALIGN_CENTER);
}

float Factory3D::labelRight(TextObject& text, float x, UQAlignPointtag align)
{
    return x + reach(text.textBox().width(), labelSide(align), UQHORIZALIGN_LEFT, UQHORIZALIGN_CENTER);
}

float Factory3D::labelTop(TextObject& text, float y, UQAlignPointtag align)
{
    // y grows upwards here: a text 20 high whose bottom is anchored at 100 has its top at 120, and
    // labelBottom() leaves it at 100.
    return y + reach(text.textBox().height(), verticalOf(align), UQVERTALIGN_BOTTOM, UQVERTALIGN_MIDDLE);
}

float Factory3D::labelBottom(TextObject& text, float y, UQAlignPointtag align)
{
    return y - reach(text.textBox().height(), verticalOf(align), UQVERTALIGN_TOP, UQVERTALIGN_MIDDLE);
}

Label3D::Label3D(Scene3D& scene, Vertex3D* anchor, UQAlignPointtag align, TextObject& text)
    : Figure3D(scene)
    , m_anchor(anchor)
    , m_align(align)
    , m_text(&text)
{
    // Must come before textBox() is asked, since lines that are no longer broken change the
    // height.
    text.resetFormatWidth();
    // A quarter turn on from the text's own direction. Without rotation `up` is (0, height, 0), so
    // a text 20 high at (5, 5, 0) gets its second vertex at (5, 25, 0).
    float const upwards = text.extraRotation() + Math::HALF_PI;
    auto const height = static_cast<float>(text.textBox().height());
    Point3D const up{Math::cos(upwards) * height, Math::sin(upwards) * height, 0};
    m_top = scene.factory().vertexList().addVertex(anchor->world + up);
    visibility = ALWAYS_VISIBLE;
}

Vertex3D& Label3D::vertex(int i) const
{
    if (i != 0 && i != 1)
        throw Exception(ERR_INVALID_ARGUMENT, "Index is out of range");
    return i == 0 ? *m_anchor : *m_top;
}

// `known` is the cache of the caller, and `anchor` must be from the same space, world or view.
// Both corners take the anchor's z, so a label has no depth. At a missing value the box stays
// empty and is tried again on the next call.
Extents3D const& Label3D::textExtents(Extents3D& known, Point3D const& anchor, bool recalculate) const
{
    if (known.valid && !recalculate)
        return known;
    known.reset();
    if (!anchor.isFinite())
        return known; // A text at a missing value isn't drawn.
    GDIRECTtag box;
    m_text->getBoundingBox(truncateTo<int>(anchor.x), truncateTo<int>(anchor.y), m_align, box);
    known += Point3D{static_cast<float>(box.left), static_cast<float>(box.top), anchor.z};
    known += Point3D{static_cast<float>(box.right), static_cast<float>(box.bottom), anchor.z};
    return known;
}

void Label3D::collect(VertexSet3D& vertices)
{
    // Hands over the anchor alone, although vertexCount() is 2.
    vertices.add(*m_anchor);
}

void Label3D::render(TransformStack const* stack, UQVect&, UQText&)
{
    // devicePoints() needs room for both vertices, but only the first places the text.
    GDIPOINTtag points[2];
    if (devicePoints(stack, points) > 0)
        m_text->render(points[0].x, points[0].y, m_align, nullptr);
}

float Label3D::alignedHeight() const
{
    Point3D const& from = m_anchor->aligned;
    Point3D const& to = m_top->aligned;
    // Depth is left out and the angle doesn't matter: vertices at (0, 0) and (3, 4) are 5 apart.
    return static_cast<float>(Geometry::distanceBetweenPoints(double{from.x}, double{from.y}, double{to.x}, double{to.y}));
}

String const& Label3D::toString(bool aligned) const
{
    Point3D const& anchor = aligned ? m_anchor->aligned : m_anchor->world;
    Extents3D const& extents = textExtents(aligned ? m_alignedExtents : m_worldExtents, anchor, false);
    String& text = getToStringBuf().append("Label3D:");
    extents.min.toString(text);
    text.append("->");
    extents.max.toString(text);
    text.append(", origin=");
    anchor.toString(text);
    WString words;
    if (m_text->getText(words))
        text.append(" '").append(words.toString()).append("'");
    return text;
}

}
