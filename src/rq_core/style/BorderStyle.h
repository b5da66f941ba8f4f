#pragma once

#include "rq_core/style/Brush.h"
#include "rq_core/util/Length.h"

namespace qel {

/// One line of a border: `BorderStyle(0x0000FF)` is red and one pixel wide.
class BorderStyle : public StyleProperty, public UQCSS::PropertyValue {
public:
    /// No line.
    BorderStyle() = default;
    /// A solid line, one pixel wide.
    explicit BorderStyle(unsigned int color, unsigned char alpha = 0);
    BorderStyle(BorderStyle const& other)
        : BorderStyle()
    {
        *this = other;
    }
    BorderStyle& operator=(BorderStyle const& other);

    /// Widths are equal only in the same unit.
    bool equals(BorderStyle const& other) const;
    bool equals(Object const& other) const override;
    String const& toString() const override;
    unsigned int calculateHashCode() const override;
    /// "1.5pt dashed #F00". The transparency is left out.
    String const& toCSSString() const override;

    Brush const& borderBrush() const { return m_brush; }
    Length const& lineWidth() const { return m_width; }
    UQBorderStyletag style() const { return m_style; }
    bool priority() const { return m_priority; }

    /// Back to no line.
    void setNull();
    void set(Brush const& brush, Length const& width, UQBorderStyletag style, bool priority);
    void set(Brush const& brush, float width, UQLinearUnitstag unit, UQBorderStyletag style, bool priority)
    {
        set(brush, Length(width, unit), style, priority);
    }
    void set(unsigned int color, unsigned char alpha, float width, UQLinearUnitstag unit, UQBorderStyletag style, bool priority)
    {
        set(Brush(color, alpha), Length(width, unit), style, priority);
    }
    /// The palette, for colours from documents, may be null.
    void set(SOBORDERtag const& record, Palette const* palette);
    void setBorderBrush(unsigned int color, unsigned char alpha = 0);
    void setLineWidth(float width, UQLinearUnitstag unit);
    void setStyle(UQBorderStyletag style) { change(m_style, style); }
    void setPriority(bool priority) { change(m_priority, priority); }
    /// Change the brush right away and don't keep the reference: a later change through it is not seen when the line is drawn.
    Brush& editBorderBrush();

private:
    Brush m_brush;
    Length m_width{0, UQLINEARUNITS_PX};
    UQBorderStyletag m_style = UQBORDERSTYLE_NONE;
    bool m_priority = false;
    KeptText m_cssText;
};

}
