#pragma once

#include "rq_core/style/BorderStyle.h"

namespace qel {

/// The border of a rectangle: a line for each side.
class RectBorderStyle : public StyleProperty, public UQCSS::Visitor {
public:
    RectBorderStyle() = default;
    RectBorderStyle(RectBorderStyle const&) = default;
    RectBorderStyle& operator=(RectBorderStyle const&) = default;

    bool equals(RectBorderStyle const& other) const;
    /// The border of a table never equals that of a rectangle.
    bool equals(Object const& other) const override;
    String const& toString() const override;
    unsigned int calculateHashCode() const override;
    /// Whether there is no line at all, whatever the widths.
    virtual bool isNull() const;
    /// Only for the property "border". Writes one declaration, or four when the sides differ; `important` and `comment` are left out.
    void toCSS(UQCSSPropertytag property, bool important, char const* comment, UQCSS::Properties& out) const override;

    BorderStyle const& left() const { return m_left; }
    BorderStyle const& top() const { return m_top; }
    BorderStyle const& right() const { return m_right; }
    BorderStyle const& bottom() const { return m_bottom; }
    // Change the line right away and don't keep the reference: a later change through it is not seen when the border is drawn.
    BorderStyle& editLeft() { return edit(m_left); }
    BorderStyle& editTop() { return edit(m_top); }
    BorderStyle& editRight() { return edit(m_right); }
    BorderStyle& editBottom() { return edit(m_bottom); }

    void setBorder(RectBorderStyle const& other) { RectBorderStyle::operator=(other); }
    // For all sides. A line is visible once it has a colour, a width and a style.
    void setBorderBrush(unsigned int color, unsigned char alpha = 0);
    void setLineWidth(float width, UQLinearUnitstag unit);
    void setStyle(UQBorderStyletag style);

protected:
    BorderStyle& edit(BorderStyle& line)
    {
        objectChanged();
        return line;
    }
    bool isUniform() const;
    void appendSides(String& text) const;

private:
    BorderStyle m_left;
    BorderStyle m_top;
    BorderStyle m_right;
    BorderStyle m_bottom;
};

}
