#pragma once

#include "rq_core/style/RectBorderStyle.h"
#include "rq_core/util/LengthRect.h"

namespace qel {

/// The box around some content, as in style sheets. From the outside: margin, border, padding; and a fill behind all but the margin.
class BoxStyle : public Object2 {
public:
    BoxStyle() = default;
    BoxStyle(SOFRAMEBORDERtag const& record, Palette const* palette) { set(record, palette); }
    BoxStyle(SORECTBORDERtag const& record, Palette const* palette) { set(record, palette); }
    BoxStyle(BoxStyle const&) = default;
    BoxStyle& operator=(BoxStyle const&) = default;

    bool equals(BoxStyle const& other) const;
    bool equals(Object const& other) const override;
    String const& toString() const override;
    /// Equal boxes have the same one. hashCode() differs from object to object.
    virtual unsigned int calculateHashCode() const;

    RectBorderStyle const& border() const { return m_border; }
    Brush const& fill() const { return m_fill; }
    LengthRect const& margin() const { return m_margin; }
    LengthRect const& padding() const { return m_padding; }
    RectBorderStyle& editBorder() { return m_border; }
    Brush& editFill() { return m_fill; }
    LengthRect& editMargin() { return m_margin; }
    LengthRect& editPadding() { return m_padding; }

    void set(BoxStyle const& other) { *this = other; }
    // These take all but the fill from records. The palette, for their colours, may be null.
    void set(SOFRAMEBORDERtag const& record, Palette const* palette) { set(record.border, palette); }
    void set(SORECTBORDERtag const& record, Palette const* palette) { set(record.left, record.top, record.right, record.bottom, palette); }
    void set(SOBORDERtag const& left, SOBORDERtag const& top, SOBORDERtag const& right, SOBORDERtag const& bottom, Palette const* palette);
    // These take only the line; margin and padding stay.
    void setLeftBorder(SOBORDERtag const& record, Palette const* palette) { m_border.editLeft().set(record, palette); }
    void setTopBorder(SOBORDERtag const& record, Palette const* palette) { m_border.editTop().set(record, palette); }
    void setRightBorder(SOBORDERtag const& record, Palette const* palette) { m_border.editRight().set(record, palette); }
    void setBottomBorder(SOBORDERtag const& record, Palette const* palette) { m_border.editBottom().set(record, palette); }

    /// Writes to `border`, `margin` and `padding`, each of which may be null. Pass all four records; when `left` is null nothing happens.
    static void setBoxStyle(SOBORDERtag const* left, SOBORDERtag const* top, SOBORDERtag const* right, SOBORDERtag const* bottom,
        Palette const* palette, RectBorderStyle* border, LengthRect* margin, LengthRect* padding);
    static void setBoxStyle(
        SORECTBORDERtag const& record, Palette const* palette, RectBorderStyle* border, LengthRect* margin, LengthRect* padding)
    {
        setBoxStyle(&record.left, &record.top, &record.right, &record.bottom, palette, border, margin, padding);
    }
    static void setBoxStyle(
        SOFRAMEBORDERtag const& record, Palette const* palette, RectBorderStyle* border, LengthRect* margin, LengthRect* padding)
    {
        setBoxStyle(record.border, palette, border, margin, padding);
    }

    // The distance from the outer edge to the content. A line of the style none counts with its width, too.
    float leftClientInset(UQLinearUnitstag unit, int dpi) const;
    float topClientInset(UQLinearUnitstag unit, int dpi) const;
    float rightClientInset(UQLinearUnitstag unit, int dpi) const;
    float bottomClientInset(UQLinearUnitstag unit, int dpi) const;
    // The distance from the outer edge to the padding.
    float leftPaddingInset(UQLinearUnitstag unit, int dpi) const;
    float topPaddingInset(UQLinearUnitstag unit, int dpi) const;
    float rightPaddingInset(UQLinearUnitstag unit, int dpi) const;
    float bottomPaddingInset(UQLinearUnitstag unit, int dpi) const;
    float getOutsideWidth(int clientWidth, UQLinearUnitstag unit, int dpi) const;
    float getOutsideHeight(int clientHeight, UQLinearUnitstag unit, int dpi) const;
    /// Negative when the box has no room for any content.
    float getClientWidth(int outsideWidth, UQLinearUnitstag unit, int dpi) const;
    float getClientHeight(int outsideHeight, UQLinearUnitstag unit, int dpi) const;

private:
    RectBorderStyle m_border;
    Brush m_fill;
    LengthRect m_margin;
    LengthRect m_padding;
};

}
