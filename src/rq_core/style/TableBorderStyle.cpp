#include "rq_core/style/TableBorderStyle.h"

namespace qel {

bool TableBorderStyle::equals(Object const& other) const
{
    auto const* const border = dynamic_cast<TableBorderStyle const*>(&other);
    return border && (border == this || equals(*border));
}

String const& TableBorderStyle::toString() const
{
    String& text = getToStringBuf();
    if (isUniform() && left().equals(m_horizontal) && left().equals(m_vertical))
        return text.append("border=").append(left().toString()).append("\n");
    appendSides(text);
    return text.append("horizontal=").append(m_horizontal.toString()).append("\nvertical=").append(m_vertical.toString()).append("\n");
}

bool TableBorderStyle::isNull() const
{
    return RectBorderStyle::isNull() && m_horizontal.style() == UQBORDERSTYLE_NONE && m_vertical.style() == UQBORDERSTYLE_NONE;
}

bool TableBorderStyle::equals(TableBorderStyle const& other) const
{
    return RectBorderStyle::equals(static_cast<RectBorderStyle const&>(other)) && m_horizontal.equals(other.m_horizontal)
        && m_vertical.equals(other.m_vertical);
}

void TableBorderStyle::setBorderBrush(unsigned int color, unsigned char alpha)
{
    RectBorderStyle::setBorderBrush(color, alpha);
    m_horizontal.setBorderBrush(color, alpha);
    m_vertical.setBorderBrush(color, alpha);
}

void TableBorderStyle::setLineWidth(float width, UQLinearUnitstag unit)
{
    RectBorderStyle::setLineWidth(width, unit);
    m_horizontal.setLineWidth(width, unit);
    m_vertical.setLineWidth(width, unit);
}

void TableBorderStyle::setStyle(UQBorderStyletag style)
{
    RectBorderStyle::setStyle(style);
    m_horizontal.setStyle(style);
    m_vertical.setStyle(style);
}

}
