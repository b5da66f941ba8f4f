/*
 * Adds up margin, line and padding on the four sides of a box, to get from the size of the content
 * to the outside size and back. Records come in through setBoxStyle(), where the record of a side
 * supplies its line, its margin and its padding. The insets build on one another: a padding inset
 * is margin plus line, a client inset adds the padding, and widths and heights use the client
 * insets of two opposite sides.
 */
#include "rq_core/style/BoxStyle.h"

namespace qel {

namespace {

float inset(Length const& margin, BorderStyle const& line, UQLinearUnitstag unit, int dpi)
{
    // The two lengths may have different units, so both are converted before they are added. A
    // margin of 6pt and a line of 1.5pt give 7.5 in points.
    return margin.getValueAsUnits(unit, dpi) + line.lineWidth().getValueAsUnits(unit, dpi);
}

/// Records count in twips.
Length points(unsigned int twips)
{
    return Length(static_cast<float>(twips) / 20, UQLINEARUNITS_PT);
}

}

bool BoxStyle::equals(BoxStyle const& other) const
{
    return m_border.equals(other.m_border) && m_fill.equals(other.m_fill) && m_margin.equals(other.m_margin)
        && m_padding.equals(other.m_padding);
}

bool BoxStyle::equals(Object const& other) const
{
    // The cast gives null for an object that isn't a box, and the result is then false.
    auto const* const box = dynamic_cast<BoxStyle const*>(&other);
    return box && (box == this || equals(*box));
}

String const& BoxStyle::toString() const
{
    String& text = getToStringBuf();
    text.append("border=").append(m_border.toString()).append("\nfill=").append(m_fill.toString());
    return text.append("\nmargin=").append(m_margin.toString()).append("\npadding=").append(m_padding.toString()).append("\n");
}

unsigned int BoxStyle::calculateHashCode() const
{
    // Takes in the same four parts as equals(). A part that only the hash code knew would give
    // equal boxes different codes.
    return combinedHash(m_border.hashCode(), m_fill.hashCode(), m_margin.hashCode(), m_padding.hashCode());
}

void BoxStyle::set(
    SOBORDERtag const& left, SOBORDERtag const& top, SOBORDERtag const& right, SOBORDERtag const& bottom, Palette const* palette)
{
    setBoxStyle(&left, &top, &right, &bottom, palette, &m_border, &m_margin, &m_padding);
}

void BoxStyle::setBoxStyle(SOBORDERtag const* left, SOBORDERtag const* top, SOBORDERtag const* right, SOBORDERtag const* bottom,
    Palette const* palette, RectBorderStyle* border, LengthRect* margin, LengthRect* padding)
{
    if (!left)
        return;
    // Ties each record to the methods that reach its side, so that one loop serves all four. The
    // declared type of `length` also picks the overload of left() and the others that isn't const,
    // as the loop writes through it.
    struct {
        SOBORDERtag const* record;
        BorderStyle& (RectBorderStyle::*line)();
        Length& (LengthRect::*length)();
    } const sides[] = {
        {left, &RectBorderStyle::editLeft, &LengthRect::left},
        {top, &RectBorderStyle::editTop, &LengthRect::top},
        {right, &RectBorderStyle::editRight, &LengthRect::right},
        {bottom, &RectBorderStyle::editBottom, &LengthRect::bottom},
    };
    for (auto const& side : sides) {
        if (border)
            (border->*side.line)().set(*side.record, palette);
        // The old Length is replaced as a whole, so the side is in points afterwards, whatever its
        // unit was: 100 twips become 5pt.
        if (margin)
            (margin->*side.length)() = points(side.record->margin);
        if (padding)
            (padding->*side.length)() = points(side.record->padding);
    }
}

float BoxStyle::leftPaddingInset(UQLinearUnitstag unit, int dpi) const
{
    return inset(m_margin.left(), m_border.left(), unit, dpi);
}

float BoxStyle::topPaddingInset(UQLinearUnitstag unit, int dpi) const
{
    return inset(m_margin.top(), m_border.top(), unit, dpi);
}

float BoxStyle::rightPaddingInset(UQLinearUnitstag unit, int dpi) const
{
    return inset(m_margin.right(), m_border.right(), unit, dpi);
}

float BoxStyle::bottomPaddingInset(UQLinearUnitstag unit, int dpi) const
{
    return inset(m_margin.bottom(), m_border.bottom(), unit, dpi);
}

float BoxStyle::leftClientInset(UQLinearUnitstag unit, int dpi) const
{
    return leftPaddingInset(unit, dpi) + m_padding.left().getValueAsUnits(unit, dpi);
}

float BoxStyle::topClientInset(UQLinearUnitstag unit, int dpi) const
{
    return topPaddingInset(unit, dpi) + m_padding.top().getValueAsUnits(unit, dpi);
}

float BoxStyle::rightClientInset(UQLinearUnitstag unit, int dpi) const
{
    return rightPaddingInset(unit, dpi) + m_padding.right().getValueAsUnits(unit, dpi);
}

float BoxStyle::bottomClientInset(UQLinearUnitstag unit, int dpi) const
{
    return bottomPaddingInset(unit, dpi) + m_padding.bottom().getValueAsUnits(unit, dpi);
}

float BoxStyle::getOutsideWidth(int clientWidth, UQLinearUnitstag unit, int dpi) const
{
    // The content's width is not converted, so it must already be in `unit`. With 10 of margin, 1
    // of line and 5 of padding on both sides, 200 becomes 232.
    return static_cast<float>(clientWidth) + leftClientInset(unit, dpi) + rightClientInset(unit, dpi);
}

float BoxStyle::getOutsideHeight(int clientHeight, UQLinearUnitstag unit, int dpi) const
{
    return static_cast<float>(clientHeight) + topClientInset(unit, dpi) + bottomClientInset(unit, dpi);
}

float BoxStyle::getClientWidth(int outsideWidth, UQLinearUnitstag unit, int dpi) const
{
    // The way back: 232 less 16 on either side is 200. The parameter is a whole number, so a
    // fraction from getOutsideWidth() is lost when its result is passed in here.
    return static_cast<float>(outsideWidth) - (leftClientInset(unit, dpi) + rightClientInset(unit, dpi));
}

float BoxStyle::getClientHeight(int outsideHeight, UQLinearUnitstag unit, int dpi) const
{
    return static_cast<float>(outsideHeight) - (topClientInset(unit, dpi) + bottomClientInset(unit, dpi));
}

}
