/*
 * Wraps a single child in a border. The setters store no size here: they limit the outer size,
 * take off the insets and give the child the rest, so without a child they do nothing. Limits go
 * the other way, from the child's maximum out to the border.
 */
#include "composition/BorderGlyph.h"

#include "composition/GlyphUtils.h"
#include "io/PrintStream.h"
#include "style/BorderRenderer.h"

#include <utility>

namespace qel {

namespace {

int limited(int size, int minimum, int maximum)
{
    if (size < minimum)
        return minimum;
    // -1 means no maximum and has to be tested first, as std::min() would return it as the size.
    return maximum == -1 ? size : std::min(size, maximum);
}

}

void BorderGlyph::setWidth(int width)
{
    if (!m_child)
        return;
    // The limits are outer widths, so they apply before the insets come off. With insets of 5 on
    // both sides, a width of 100 leaves the child 90.
    m_child->setWidth(insets().clientWidth(limited(width, minimumWidth(), maximumWidth())));
    sizeChanged();
}

void BorderGlyph::setHeight(int height)
{
    if (!m_child)
        return;
    m_child->setHeight(insets().clientHeight(limited(height, minimumHeight(), maximumHeight())));
    sizeChanged();
}

void BorderGlyph::setSize(int width, int height)
{
    if (!m_child)
        return;
    m_child->setSize(insets().clientWidth(limited(width, minimumWidth(), maximumWidth())),
        insets().clientHeight(limited(height, minimumHeight(), maximumHeight())));
    sizeChanged();
}

int BorderGlyph::maximumWidth()
{
    int const maximum = m_child ? m_child->maximumWidth() : 0;
    // -1 passes through unchanged, since adding insets would turn it into a real limit.
    return maximum == -1 ? -1 : insets().outsideWidth(maximum);
}

int BorderGlyph::maximumHeight()
{
    int const maximum = m_child ? m_child->maximumHeight() : 0;
    return maximum == -1 ? -1 : insets().outsideHeight(maximum);
}

void BorderGlyph::render(int x, int y, UQAlignPointtag anchor)
{
    GDIRECTtag rect;
    GlyphUtils::getGlyphRect(*this, x, y, anchor, rect, m_xDir, m_yDir);
    if (m_borderRenderer)
        m_borderRenderer->renderBorderFrame(m_border, rect.left, rect.top, rect.right, rect.bottom);
    renderBackground(rect);
    if (m_child)
        renderChild(*m_child, rect.left + clientLeft(), rect.top + clientTop());
    renderForeground(rect);
}

void BorderGlyph::dumpGlyphChildren(PrintStream& stream, int x, int y)
{
    if (!m_child)
        return;
    stream.beginBlock(true);
    stream.println(m_child->toString(x, y));
    stream.endBlock();
}

GDIPOINTtag const& BorderGlyph::childPosAt(int i)
{
    static constexpr GDIPOINTtag ORIGIN{0, 0};
    // Called only for its exception. The origin is that of the client area; render() adds the
    // insets.
    checkedChild(i);
    return ORIGIN;
}

Glyph& BorderGlyph::checkedChild(int i) const
{
    if (i > 0 || !m_child)
        throw Exception(ERR_INVALID_ARGUMENT, "BorderGlyph may only have one child");
    return *m_child;
}

void BorderGlyph::setChild(Glyph& child)
{
    // Only the address is kept, and a former child is not deleted here.
    m_child = &child;
    contentsChanged();
}

Glyph* BorderGlyph::removeChild()
{
    Glyph* const child = std::exchange(m_child, nullptr);
    if (child)
        contentsChanged();
    return child;
}

void BorderGlyph::contentsChanged()
{
    if (m_child)
        m_child->setSize(clientWidth(), clientHeight());
}

}
