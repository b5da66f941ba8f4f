/*
 * Draws a box in a fixed order of layers, keeps its size within limits that may change, and
 * decides when layout() runs. A limit setter changes the size only if the present one breaks the
 * new limit. While layout is suspended requests are dropped, and the last resumeLayout() makes up
 * for them with one layout.
 */
#include "rq_core/composition/StaticGlyph.h"

#include "rq_core/composition/GlyphUtils.h"
#include "rq_core/composition/SizeAnswers.h"
#include "rq_core/util/Exception.h"

namespace qel {

void StaticGlyph::render(int x, int y, UQAlignPointtag anchor)
{
    GDIRECTtag rect;
    GDIRECTtag client;
    GlyphUtils::getGlyphRect(*this, x, y, anchor, rect, xDir(), yDir());
    GlyphUtils::getClientRect(*this, x, y, anchor, client, xDir(), yDir());
    if (m_border)
        renderBorder(rect, *m_border);
    renderBackground(rect);
    renderChildren(client.left, client.top);
    renderForeground(rect);
}

void StaticGlyph::renderBorder(GDIRECTtag const& rect, BoxStyle const& border)
{
    GlyphUtils::renderBorder(m_borderRenderer, border, rect);
}

void StaticGlyph::throwNoChildren()
{
    throw Exception(ERR_INVALID_ARGUMENT, "StaticGlyph may not have children");
}

void StaticGlyph::setMinimumWidth(int width)
{
    // Stored first, because setWidth() goes by it: with a maximum of 60, a new minimum of 80 voids
    // that maximum and the width becomes 80.
    m_minimum.width = width;
    if (this->width() < width)
        setWidth(width);
}

void StaticGlyph::setMinimumHeight(int height)
{
    m_minimum.height = height;
    if (this->height() < height)
        setHeight(height);
}

void StaticGlyph::setMinimumSize(int width, int height)
{
    m_minimum = {width, height};
    changeSize(*this, this->width() < width, width, this->height() < height, height);
}

void StaticGlyph::setMaximumWidth(int width)
{
    m_maximum.width = width;
    // Without the test for 1, a maximum of -1 would ask for a width of -1.
    if (width >= 1 && this->width() > width)
        setWidth(width);
}

void StaticGlyph::setMaximumHeight(int height)
{
    m_maximum.height = height;
    if (height >= 1 && this->height() > height)
        setHeight(height);
}

void StaticGlyph::setMaximumSize(int width, int height)
{
    m_maximum = {width, height};
    changeSize(*this, width >= 1 && this->width() > width, width, height >= 1 && this->height() > height, height);
}

BoxStyle* StaticGlyph::editBorder()
{
    if (!m_border)
        m_border = std::make_unique<BoxStyle>();
    return m_border.get();
}

void StaticGlyph::resumeLayout()
{
    // The count is still 1 during this layout, so requests that layout() itself causes are
    // dropped. A surplus call finds 0 and lays out nothing.
    if (m_layoutSuspensions == 1)
        layoutAnew();
    m_layoutSuspensions = std::max(m_layoutSuspensions - 1, 0);
}

void StaticGlyph::layoutAnew()
{
    SizeAnswers::Pause const pause; // What layout() changes and then asks is measured anew.
    layout();
}

}
