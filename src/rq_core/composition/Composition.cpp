/*
 * Draws a composition and decides when its children are arranged again. Adding or removing a glyph
 * ends in contentsChanged(), which runs layoutAnew() unless layout is suspended; the subclass does
 * the arranging in layout(). Remembered preferred sizes are dropped after each layout.
 */
#include "rq_core/composition/Composition.h"

#include "rq_core/composition/FlowComposition.h"
#include "rq_core/composition/GlyphUtils.h"
#include "rq_core/composition/LinearComposition.h"

#include <typeinfo>

namespace qel {

void Composition::render(int x, int y, UQAlignPointtag anchor)
{
    GDIRECTtag rect;
    GDIRECTtag client;
    GlyphUtils::getGlyphRect(*this, x, y, anchor, rect, xDir(), yDir());
    GlyphUtils::getClientRect(*this, x, y, anchor, client, xDir(), yDir());
    if (m_border)
        GlyphUtils::renderBorder(m_borderRenderer, *m_border, rect);
    renderBackground(rect);
    renderChildren(client.left, client.top);
    renderForeground(rect);
}

BoxStyle* Composition::editBorder()
{
    if (!m_border)
        m_border = std::make_unique<BoxStyle>();
    return m_border.get();
}

void Composition::resumeLayout()
{
    if (!m_isLayoutSuspended)
        return;
    // The flag is cleared last, so that contentsChanged() or sizeChanged() called on this
    // composition during the layout doesn't start another one.
    layoutAnew();
    m_isLayoutSuspended = false;
}

void Composition::layoutAnew()
{
    // This compares exact types: a class derived from either one takes the other branch, as its
    // layout() may differ.
    if (typeid(*this) == typeid(LinearComposition) || typeid(*this) == typeid(FlowComposition)) {
        layout();
    } else { // What a layout of another library changes and then asks is measured anew.
        SizeAnswers::Pause const pause;
        layout();
    }
    // Some glyphs prefer the size that they have.
    m_widthAnswers.forget();
    m_heightAnswers.forget();
}

GlyphPos* Composition::insert(int index, Glyph& glyph)
{
    return m_children.insertPos(index, std::unique_ptr<GlyphPos>(wrap(glyph)), [this] { contentsChanged(); });
}

Glyph* Composition::remove(int index)
{
    // The place goes, but the glyph is handed back to the caller.
    Glyph* const glyph = m_children.removePos(index);
    contentsChanged();
    return glyph;
}

bool Composition::remove(Glyph& glyph)
{
    int const index = m_children.indexOfGlyph(glyph);
    if (index >= 0)
        remove(index);
    return index >= 0;
}

}
