#pragma once

#include "rq_core/style/Brush.h"
#include "rq_core/style/Font.h"
#include "rq_core/style/Pen.h"
#include "rq_core/util/WString.h"

namespace qel {

class GdiFactory;
class GdiLayer;

/// A text in a box with a shadow, drawn beside a point of a layer:
///
///     ToolTip tip(*factory);
///     tip.setText("Sales in March");
///     tip.draw(*layer, 100, 50, UQHORIZALIGN_LEFT, UQVERTALIGN_BOTTOM, nullptr); // the point is the lower left corner
///
/// Points and areas are in device pixels, whatever the layer's mapping mode. One tooltip serves all layers of a factory.
class ToolTip {
public:
    explicit ToolTip(GdiFactory& factory);
    ToolTip(ToolTip const&) = delete;
    ToolTip& operator=(ToolTip const&) = delete;
    virtual ~ToolTip() = default;

    // An empty text, or none, shows no tip. 8-bit text is Latin-1.

    void setText(char const* text);
    void setText(unsigned short const* text);
    /// Frees what layers have made for the tip. Call it before the output solution ends.
    void cleanup();

    /// The box around a text of this size.
    void calcMainRect(int x, int y, int width, int height, UQHorizAligntag horizontal, UQVertAligntag vertical, GDIRECTtag& rect) const;
    /// What draw() will touch, if there is a text.
    void calcBoundRect(GdiLayer& layer, int x, int y, UQHorizAligntag horizontal, UQVertAligntag vertical, GDIRECTtag& rect) const;
    /// `rect`, which may be null, receives the box with its shadow. Without a text it stays as it is.
    void draw(GdiLayer& layer, int x, int y, UQHorizAligntag horizontal, UQVertAligntag vertical, GDIRECTtag* rect) const;

protected:
    GdiFactory& m_factory;
    WString m_text;
    Font m_font;
    Brush m_textBrush{0};
    Brush m_background;
    bool m_isBackgroundOn = true; ///< Without it there is no shadow either.
    Brush m_shadowBrush{0u, 127};
    bool m_isShadowOn = true;
    Pen m_borderPen;
    bool m_isBorderOn = true;
    int m_cornerRadius = 3;
    int m_textInsetX = 5;
    int m_textInsetY = 3;

private:
    void drawBox(GdiLayer& layer, GDIRECTtag const& box, Pen const* pen, Brush const* brush) const;
};

}
