/*
 * Measures a text, places a box around it beside a point and paints both. draw() and
 * calcBoundRect() first switch the layer to pixels, then measure the text and let calcMainRect()
 * add the insets and align the box. draw() paints from back to front: shadow, background with
 * border, text. The layer gets its own mapping mode back on every way out.
 */
#include "rq_core/gdi/ToolTip.h"

#include "rq_core/gdi/GdiFactory.h"
#include "rq_core/gdi/GdiLayer.h"
#include "rq_core/gdi/MappingMode.h"
#include "rq_core/geometry/coordinates.h"

namespace qel {

namespace {

// So many pixels does the shadow reach beyond the box, to the right and down.
constexpr int SHADOW = 3;

/// Lets a layer draw in pixels until the end of the scope.
class PixelMapping {
public:
    explicit PixelMapping(GdiLayer& layer)
        : m_layer(layer)
        , m_previous(layer.mappingMode())
    {
        layer.setMappingMode(MappingMode(GDIMAPMODE_TEXT));
    }
    PixelMapping(PixelMapping const&) = delete;
    PixelMapping& operator=(PixelMapping const&) = delete;
    ~PixelMapping() { m_layer.setMappingMode(m_previous); }

private:
    GdiLayer& m_layer;
    // Held by value, because the layer's own mode is replaced in the meantime.
    MappingMode m_previous;
};

GDISIZEtag sizeOf(GdiLayer& layer, WString const& text, Font const& font)
{
    GDISIZEtag size{};
    layer.measureString(text.value(), static_cast<unsigned int>(text.length()), font, &size);
    return size;
}

void grow(GDIRECTtag& rect, int pixels)
{
    rect.right = moved(rect.right, pixels);
    rect.bottom = moved(rect.bottom, pixels);
}

}

ToolTip::ToolTip(GdiFactory& factory)
    : m_factory(factory)
{
    // The system font is the second choice. Without either, m_font stays as it was constructed.
    Font const* font = factory.getStockFont(GDISTOCKOBJECT_DEFAULT_GUI_FONT, false);
    if (!font)
        font = factory.getStockFont(GDISTOCKOBJECT_SYSTEM_FONT, false);
    // Only assigning takes the native font along, without which no text is drawn. The copy constructor leaves it out.
    if (font)
        m_font = *font;
    GRADIENT_STOPtag const whiteToBlue[] = {{0, 0xFFFFFF}, {100, 0xF0DBCC}};
    m_background.setGradientBrush({.kind = 0, .angle = 270}, whiteToBlue, 2);
    m_borderPen.setPen(0x767676u, 0, 0, 0, UQPENSTYLE_SOLID, UQPENENDCAP_ROUND, UQPENJOIN_ROUND);
}

void ToolTip::setText(char const* text)
{
    m_text.setValue(text);
}

void ToolTip::setText(unsigned short const* text)
{
    m_text.setValue(text);
}

void ToolTip::cleanup()
{
    m_textBrush.removeSysData();
    m_background.removeSysData();
    m_shadowBrush.removeSysData();
    m_borderPen.removeSysData();
}

// A text 100 wide with an inset of 5 gives a box 110 wide. For x = 200 its left edge is 200 - 55 =
// 145 when centred, 200 - 110 = 90 when aligned right and 200 otherwise. The height works the same
// way, and alignments other than middle and bottom count as top.
void ToolTip::calcMainRect(int x, int y, int width, int height, UQHorizAligntag horizontal, UQVertAligntag vertical, GDIRECTtag& rect) const
{
    auto const start = [](int point, int length, bool isCenter, bool isEnd) {
        return moved(point, isCenter ? -(length / 2) : isEnd ? -length : 0);
    };
    // 2LL makes the product 64 bits wide, so doubling a large inset doesn't overflow an int.
    width = moved(width, 2LL * m_textInsetX);
    height = moved(height, 2LL * m_textInsetY);
    rect.left = start(x, width, horizontal == UQHORIZALIGN_CENTER, horizontal == UQHORIZALIGN_RIGHT);
    rect.top = start(y, height, vertical == UQVERTALIGN_MIDDLE, vertical == UQVERTALIGN_BOTTOM);
    rect.right = moved(rect.left, width);
    rect.bottom = moved(rect.top, height);
}

void ToolTip::calcBoundRect(GdiLayer& layer, int x, int y, UQHorizAligntag horizontal, UQVertAligntag vertical, GDIRECTtag& rect) const
{
    PixelMapping const mapping(layer);
    GDISIZEtag const size = sizeOf(layer, m_text, m_font);
    calcMainRect(x, y, size.width, size.height, horizontal, vertical, rect);
    // One pixel more on the right and at the bottom than the area that draw() reports: 4 instead
    // of 3 with a shadow, 1 instead of 0 without.
    grow(rect, m_isShadowOn ? SHADOW + 1 : 1);
}

void ToolTip::draw(GdiLayer& layer, int x, int y, UQHorizAligntag horizontal, UQVertAligntag vertical, GDIRECTtag* rect) const
{
    PixelMapping const mapping(layer);
    GDISIZEtag const size = sizeOf(layer, m_text, m_font);
    if (size.width <= 0 || size.height <= 0)
        return;
    GDIRECTtag box;
    calcMainRect(x, y, size.width, size.height, horizontal, vertical, box);
    // A copy, because the box itself is still needed for the background and the place of the text.
    GDIRECTtag withShadow = box;
    if (m_isShadowOn)
        grow(withShadow, SHADOW);
    if (rect)
        *rect = withShadow;

    // The shadow starts at the same corner as the box, whose background then covers all but the
    // strips on the right and at the bottom. Without a background the shadow would show through
    // the whole box, so it is left out.
    if (m_isShadowOn && m_isBackgroundOn)
        drawBox(layer, withShadow, nullptr, &m_shadowBrush);
    if (m_isBackgroundOn || m_isBorderOn)
        drawBox(layer, box, m_isBorderOn ? &m_borderPen : nullptr, m_isBackgroundOn ? &m_background : nullptr);
    // The alignment is already part of the box, so the text itself goes to its upper left corner,
    // moved in by the insets.
    layer.drawString(moved(box.left, m_textInsetX), moved(box.top, m_textInsetY), m_text.value(),
        static_cast<unsigned int>(m_text.length()), UQHORIZALIGN_LEFT, UQVERTALIGN_TOP, m_font, m_textBrush);
}

void ToolTip::drawBox(GdiLayer& layer, GDIRECTtag const& box, Pen const* pen, Brush const* brush) const
{
    if (m_cornerRadius == 0)
        layer.rect(box.left, box.top, box.right, box.bottom, pen, brush);
    else
        layer.roundrect(box.left, box.top, box.right, box.bottom, m_cornerRadius, m_cornerRadius, pen, brush);
}

}
