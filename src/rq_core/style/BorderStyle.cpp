/*
 * Keeps a border line as a brush, a width, a style and a priority flag, and writes it as plain
 * text and as a style sheet value. Copying, records and the overloads in the header all end up in
 * the set() that takes a brush and a Length, which stores the four values and then reports the
 * change through objectChanged(). Comparison and hash code take in the same four values, so a new
 * one has to be added to both.
 */
#include "rq_core/style/BorderStyle.h"

#include "rq_core/style/Palette.h"
#include "rq_core/util/EnumText.h"

namespace qel {

namespace {

/// All bits of UQBorderStyletag.
constexpr unsigned int STYLES = 0x7FBF;

char const* wordOf(UQBorderStyletag style)
{
    // The blanks on both sides part the word from the width and the colour, as toCSSString() adds
    // none of its own. Styles without a word here, a hairline among them, come out as solid.
    switch (style) {
    case UQBORDERSTYLE_DOUBLE:
        return " double ";
    case UQBORDERSTYLE_RIDGE:
        return " ridge ";
    case UQBORDERSTYLE_DOTTED:
        return " dotted ";
    case UQBORDERSTYLE_DASHED:
        return " dashed ";
    default:
        return " solid ";
    }
}

}

BorderStyle::BorderStyle(unsigned int color, unsigned char alpha)
    : m_brush(color, alpha)
    , m_width(1, UQLINEARUNITS_PX)
    , m_style(UQBORDERSTYLE_SOLID)
{
}

// Goes through set(), so an assignment counts as a change. The kept style sheet text is not taken
// over.
BorderStyle& BorderStyle::operator=(BorderStyle const& other)
{
    set(other.m_brush, other.m_width, other.m_style, other.m_priority);
    return *this;
}

bool BorderStyle::equals(BorderStyle const& other) const
{
    return m_style == other.m_style && m_priority == other.m_priority && m_width.equals(other.m_width) && m_brush.equals(other.m_brush);
}

bool BorderStyle::equals(Object const& other) const
{
    auto const* const line = dynamic_cast<BorderStyle const*>(&other);
    return line && (line == this || equals(*line));
}

String const& BorderStyle::toString() const
{
    String& text = getToStringBuf();
    if (m_style == UQBORDERSTYLE_NONE) {
        text << m_style;
    } else {
        text.append(m_width.value() == 0 ? "0" : m_width.toString().value()).append("/") << m_style;
        text.append(" ").append(m_brush.toString());
    }
    // The blank at the end separates the line from the text that follows.
    return text.append(m_priority ? " (priority) " : " ");
}

unsigned int BorderStyle::calculateHashCode() const
{
    return combinedHash(m_brush.hashCode(), m_width.hashCode(), m_priority, m_style);
}

String const& BorderStyle::toCSSString() const
{
    if (m_style == UQBORDERSTYLE_NONE)
        return m_cssText.keep("none");
    // Style sheets know a bare 0, but no other number without a unit.
    bool const isBareZero = m_width.value() == 0 && m_width.unit() == UQLINEARUNITS_NONE;
    String text(isBareZero ? "0" : m_width.toString().value());
    // solidColor() gives a single colour for other kinds of brush, too, such as the mixture for a
    // blended hatch.
    text.append(wordOf(m_style)).append(RGBColor(m_brush.solidColor()).toString());
    // The text has to live on in the object, since a reference to it is returned.
    return m_cssText.keep(std::move(text));
}

// The width goes back to 0 as well, because the insets of BoxStyle add it without a look at the
// style.
void BorderStyle::setNull()
{
    m_brush.setNull();
    m_width.setValue(0, UQLINEARUNITS_PX);
    m_style = UQBORDERSTYLE_NONE;
    m_priority = false;
    objectChanged();
}

void BorderStyle::set(Brush const& brush, Length const& width, UQBorderStyletag style, bool priority)
{
    m_brush = brush;
    m_width = width;
    m_style = style;
    m_priority = priority;
    objectChanged();
}

void BorderStyle::set(SOBORDERtag const& record, Palette const* palette)
{
    unsigned int style = record.flags & STYLES;
    // Widths in records are twips, 20 to the point: 30 becomes 1.5pt.
    float width = static_cast<float>(record.width) / 20;
    if (style & UQBORDERSTYLE_HAIRLINE) {
        // A hairline is a matter of width. Only without another style bit it is the style, too.
        width = 0.05f;
        if (style != UQBORDERSTYLE_HAIRLINE)
            style &= ~static_cast<unsigned int>(UQBORDERSTYLE_HAIRLINE);
    }
    set(palette ? palette->resolveColor(record.color) : record.color, 0, width, UQLINEARUNITS_PT, static_cast<UQBorderStyletag>(style),
        record.flags & SOBORDER_PRIORITY);
}

void BorderStyle::setBorderBrush(unsigned int color, unsigned char alpha)
{
    editBorderBrush().setSolidBrush(color, alpha);
}

void BorderStyle::setLineWidth(float width, UQLinearUnitstag unit)
{
    // The same length in another unit still counts as a change.
    if (width == m_width.value() && unit == m_width.unit())
        return;
    m_width.setValue(width, unit);
    objectChanged();
}

Brush& BorderStyle::editBorderBrush()
{
    // The change is reported in advance, as nothing here sees what the caller does with the
    // reference.
    objectChanged();
    return m_brush;
}

}
