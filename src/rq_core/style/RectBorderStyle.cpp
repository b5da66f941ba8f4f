/*
 * Handles four border lines as one value that can be compared, hashed, printed and written as CSS.
 * When the sides are equal, the left one speaks for all and the output shrinks to a single entry.
 * The setters for all sides change the four lines first and then report one change of the border.
 */
#include "rq_core/style/RectBorderStyle.h"

#include "rq_core/io/CSSStrings.h"
#include "rq_core/util/Exception.h"

#include <typeinfo>

namespace qel {

bool RectBorderStyle::equals(RectBorderStyle const& other) const
{
    return m_left.equals(other.m_left) && m_top.equals(other.m_top) && m_right.equals(other.m_right) && m_bottom.equals(other.m_bottom);
}

bool RectBorderStyle::equals(Object const& other) const
{
    auto const* const border = dynamic_cast<RectBorderStyle const*>(&other);
    // The cast alone would also accept a derived class, and then a == b could differ from b == a.
    // Comparing the typeids demands the same class on both sides.
    return border && (border == this || (typeid(*border) == typeid(*this) && equals(*border)));
}

String const& RectBorderStyle::toString() const
{
    String& text = getToStringBuf();
    if (isUniform())
        return text.append("border=").append(m_left.toString()).append("\n");
    appendSides(text);
    return text;
}

unsigned int RectBorderStyle::calculateHashCode() const
{
    return combinedHash(m_left.hashCode(), m_top.hashCode(), m_right.hashCode(), m_bottom.hashCode());
}

bool RectBorderStyle::isNull() const
{
    // Only the styles are asked: a line with a colour and a width but without a style still counts
    // as none.
    return m_left.style() == UQBORDERSTYLE_NONE && m_top.style() == UQBORDERSTYLE_NONE && m_right.style() == UQBORDERSTYLE_NONE
        && m_bottom.style() == UQBORDERSTYLE_NONE;
}

void RectBorderStyle::toCSS(UQCSSPropertytag property, bool, char const*, UQCSS::Properties& out) const
{
    // This is checked before anything is written, so a wrong property leaves `out` untouched.
    if (property != UQCSSPROPERTY_BORDER)
        throw IllegalArgumentException("Unexpected property name in RectBorderStyle::toCSS");
    if (isUniform()) {
        out.add(UQCSSPROPERTY_BORDER, m_left);
        return;
    }
    // One differing side is enough to have all four written, those without a line included.
    out.add(UQCSSPROPERTY_BORDER_LEFT, m_left);
    out.add(UQCSSPROPERTY_BORDER_TOP, m_top);
    out.add(UQCSSPROPERTY_BORDER_RIGHT, m_right);
    out.add(UQCSSPROPERTY_BORDER_BOTTOM, m_bottom);
}

bool RectBorderStyle::isUniform() const
{
    // Comparing each side with the left one is enough, as two sides equal to it are equal to each
    // other.
    return m_left.equals(m_top) && m_left.equals(m_right) && m_left.equals(m_bottom);
}

/// A row for each side.
void RectBorderStyle::appendSides(String& text) const
{
    text.append("left=").append(m_left.toString()).append("\ntop=").append(m_top.toString());
    text.append("\nright=").append(m_right.toString()).append("\nbottom=").append(m_bottom.toString()).append("\n");
}

void RectBorderStyle::setBorderBrush(unsigned int color, unsigned char alpha)
{
    // The list holds pointers because a list of BorderStyle objects would hold copies, and the
    // changes would be lost.
    for (BorderStyle* line : {&m_left, &m_top, &m_right, &m_bottom})
        line->setBorderBrush(color, alpha);
    objectChanged();
}

void RectBorderStyle::setLineWidth(float width, UQLinearUnitstag unit)
{
    for (BorderStyle* line : {&m_left, &m_top, &m_right, &m_bottom})
        line->setLineWidth(width, unit);
    objectChanged();
}

void RectBorderStyle::setStyle(UQBorderStyletag style)
{
    for (BorderStyle* line : {&m_left, &m_top, &m_right, &m_bottom})
        line->setStyle(style);
    objectChanged();
}

}
