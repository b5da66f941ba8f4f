/*
 * Keeps the size and the children of a composition, and leads changes of either to layout(), which
 * derived classes supply. Sizes are limited before they are stored, and sizeChanged() follows only
 * if m_size reports true.
 */
#include "composition/Composition.h"

#include "composition/GlyphUtils.h"
#include "style/BorderRenderer.h"

namespace qel {

void Composition::setWidth(int width)
{
    if (m_size.setWidth(limitedSize(width, minimumWidth(), maximumWidth())))
        sizeChanged();
}

void Composition::setHeight(int height)
{
    if (m_size.setHeight(limitedSize(height, minimumHeight(), maximumHeight())))
        sizeChanged();
}

void Composition::setSize(int width, int height)
{
    if (m_size.setSize(limitedSize(width, minimumWidth(), maximumWidth()), limitedSize(height, minimumHeight(), maximumHeight())))
        sizeChanged();
}

void Composition::render(int x, int y, UQAlignPointtag anchor)
{
    GDIRECTtag rect;
    GlyphUtils::getGlyphRect(*this, x, y, anchor, rect, m_xDir, m_yDir);
    if (m_border && m_borderRenderer)
        m_borderRenderer->renderBorderFrame(*m_border, rect.left, rect.top, rect.right, rect.bottom);
    renderBackground(rect);
    renderChildren(rect.left + clientLeft(), rect.top + clientTop());
    renderForeground(rect);
}

BoxStyle* Composition::editBorder()
{
    // Later calls return the same object. Nothing is laid out here, so a caller that edits the
    // border has to bring that about.
    if (!m_border)
        m_border = std::make_unique<BoxStyle>();
    return m_border.get();
}

void Composition::resumeLayout()
{
    if (!m_isLayoutSuspended)
        return;
    // Cleared first, so that changes made during layout() are not held back. The flag does not
    // count: one resume ends several suspensions.
    m_isLayoutSuspended = false;
    layout();
}

GlyphPos* Composition::insert(int index, Glyph& glyph)
{
    GlyphPos* const pos = m_children.insertOwned(index, std::unique_ptr<GlyphPos>(wrap(glyph)));
    contentsChanged();
    return pos;
}

Glyph* Composition::remove(int index)
{
    Glyph* const glyph = m_children.removePos(index);
    contentsChanged();
    return glyph;
}

bool Composition::remove(Glyph& glyph)
{
    int const index = m_children.indexOfGlyph(glyph);
    // Without a match there is no layout either.
    if (index >= 0)
        remove(index);
    return index >= 0;
}

}
