#pragma once

#include "rq_core/style/RectBorderStyle.h"

namespace qel {

/// The border of a table, with the lines between its rows and columns. toCSS() leaves these out.
class TableBorderStyle : public RectBorderStyle {
public:
    TableBorderStyle() = default;
    TableBorderStyle(TableBorderStyle const&) = default;
    TableBorderStyle& operator=(TableBorderStyle const&) = default;

    using RectBorderStyle::equals;
    bool equals(Object const& other) const override;
    String const& toString() const override;
    bool isNull() const override;
    virtual bool equals(TableBorderStyle const& other) const;
    /// The lines inside stay.
    using RectBorderStyle::setBorder;
    virtual void setBorder(TableBorderStyle const& other) { *this = other; }

    /// Between rows.
    BorderStyle const& horizontal() const { return m_horizontal; }
    /// Between columns.
    BorderStyle const& vertical() const { return m_vertical; }
    BorderStyle& editHorizontal() { return edit(m_horizontal); }
    BorderStyle& editVertical() { return edit(m_vertical); }

    void setBorderBrush(unsigned int color, unsigned char alpha = 0);
    void setLineWidth(float width, UQLinearUnitstag unit);
    void setStyle(UQBorderStyletag style);

private:
    BorderStyle m_horizontal;
    BorderStyle m_vertical;
};

}
