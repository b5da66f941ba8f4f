/*
 * Sizes and draws a border around one child without storing an outside size: that is worked out
 * from the child and the insets each time. The setters go the other way: they limit the outside
 * size, take off the insets and give the child the rest, then call sizeChanged(). Without a child
 * they do nothing.
 */
#include "rq_core/composition/BorderGlyph.h"

#include "rq_core/composition/GlyphAxis.h"
#include "rq_core/composition/GlyphSize.h"

#include <algorithm>

namespace qel {

namespace {

// The minimum wins over a smaller maximum: size 5 with minimum 10 and maximum 8 gives 10. A
// maximum of -1 sets no limit.
int limited(int size, int minimum, int maximum)
{
    if (size < minimum)
        return minimum;
    return maximum == -1 ? size : std::min(size, maximum);
}

}

void BorderGlyph::setWidth(int width)
{
    if (!m_child)
        return;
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
    return maximum == -1 ? -1 : insets().outsideWidth(maximum);
}

int BorderGlyph::maximumHeight()
{
    int const maximum = m_child ? m_child->maximumHeight() : 0;
    return maximum == -1 ? -1 : insets().outsideHeight(maximum);
}

int BorderGlyph::preferredWidth(int which)
{
    // A positive value is a height that includes the border. What is left stays at least 1,
    // because 0 and negative values ask for something else.
    if (which > 0)
        which = std::max(insets().clientHeight(which), 1);
    return insets().outsideWidth(m_child ? widthOf(*m_child, which) : 0);
}

int BorderGlyph::preferredHeight(int which)
{
    if (!m_child)
        return insets().outsideHeight(0);
    // The sign selects the least height and the rest is the outside width: -50 asks for the least
    // height at width 50.
    int const height = which == 0 ? m_child->preferredHeight(0) : heightAt(*m_child, insets().clientWidth(std::abs(which)), which < 0);
    return insets().outsideHeight(height);
}

void BorderGlyph::render(int x, int y, UQAlignPointtag anchor)
{
    GDIRECTtag rect;
    GDIRECTtag client;
    GlyphUtils::getGlyphRect(*this, x, y, anchor, rect, m_xDir, m_yDir);
    GlyphUtils::getClientRect(*this, x, y, anchor, client, m_xDir, m_yDir);
    GlyphUtils::renderBorder(m_borderRenderer, m_border, rect);
    renderBackground(rect);
    if (m_child)
        renderChild(*m_child, client.left, client.top);
    renderForeground(rect);
}

GDIPOINTtag const& BorderGlyph::childPosAt(int i)
{
    static constexpr GDIPOINTtag ORIGIN{0, 0};
    checkedChild(i);
    return ORIGIN;
}

void BorderGlyph::contentsChanged()
{
    if (!m_child)
        return;
    // A size that is right already isn't set, so that the child may still change it by itself.
    int const width = clientWidth();
    // Both sizes are read before the child changes, since width() and height() are derived from
    // it.
    int const height = clientHeight();
    changeSize(*m_child, width != m_child->width(), width, height != m_child->height(), height);
}

}
