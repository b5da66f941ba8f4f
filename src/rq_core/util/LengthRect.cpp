/*
 * Keeps four lengths, each with a unit of its own, and writes them as a description or as a style
 * sheet value. Comparing and hashing are left to the sides. Since callers can change a side
 * through its reference, the style sheet text is put together anew on each call, and m_cssText
 * only holds it for the caller.
 */
#include "rq_core/util/LengthRect.h"

namespace qel {

LengthRect::LengthRect(float left, float top, float right, float bottom, UQLinearUnitstag unit)
    : m_left(left, unit)
    , m_right(right, unit)
    , m_top(top, unit)
    , m_bottom(bottom, unit)
{
}

LengthRect::LengthRect(GDIRECTtag const& rect, UQLinearUnitstag unit)
    : LengthRect(static_cast<float>(rect.left), static_cast<float>(rect.top), static_cast<float>(rect.right),
          static_cast<float>(rect.bottom), unit)
{
}

LengthRect::LengthRect(Length const& left, Length const& top, Length const& right, Length const& bottom)
    : m_left(left)
    , m_right(right)
    , m_top(top)
    , m_bottom(bottom)
{
}

void LengthRect::set(float value)
{
    for (Length* side : {&m_left, &m_top, &m_right, &m_bottom})
        side->setValue(value);
}

void LengthRect::set(Length const& left, Length const& top, Length const& right, Length const& bottom)
{
    // The arguments may be sides of this very rectangle: copies first.
    set(LengthRect(left, top, right, bottom));
}

// Leaves m_cssText alone, as toCSSString() doesn't hand it out before checking it against a new
// text.
void LengthRect::set(LengthRect const& other)
{
    m_left = other.m_left;
    m_top = other.m_top;
    m_right = other.m_right;
    m_bottom = other.m_bottom;
}

bool LengthRect::isNull() const
{
    return m_left.value() == 0 && m_top.value() == 0 && m_right.value() == 0 && m_bottom.value() == 0;
}

// 0px and 0pt differ here, though isNull() treats them alike.
bool LengthRect::equals(LengthRect const& other) const
{
    return m_left.equals(other.m_left) && m_top.equals(other.m_top) && m_right.equals(other.m_right) && m_bottom.equals(other.m_bottom);
}

bool LengthRect::equals(Object const& other) const
{
    auto const* rect = dynamic_cast<LengthRect const*>(&other);
    return rect && equals(*rect);
}

int LengthRect::hashCode() const
{
    return static_cast<int>(combinedHash(m_left.hashCode(), m_top.hashCode(), m_right.hashCode(), m_bottom.hashCode()));
}

String const& LengthRect::toString() const
{
    // Unlike writeCSS(), this writes straight into the buffer that it returns, with no lock around
    // it.
    String& text = getToStringBuf();
    text.append("[left=").append(m_left.toString()).append(";top=").append(m_top.toString());
    return text.append(";right=").append(m_right.toString()).append(";bottom=").append(m_bottom.toString()).append("]");
}

String const& LengthRect::toCSSString() const
{
    // The shorter forms have one value for left and right, so unequal ones need all four.
    // Otherwise bottom goes if it equals top, and then one value is enough if left equals top as
    // well. With 1pt above, 2pt at both sides and 3pt below, this gives "1pt 2pt 3pt".
    if (!m_left.equals(m_right))
        return writeCSS({&m_top, &m_right, &m_bottom, &m_left});
    if (!m_top.equals(m_bottom))
        return writeCSS({&m_top, &m_left, &m_bottom});
    if (!m_left.equals(m_top))
        return writeCSS({&m_top, &m_left});
    return writeCSS({&m_left});
}

String const& LengthRect::writeCSS(std::initializer_list<Length const*> sides) const
{
    // Written apart first, so that keep() can leave an unchanged text untouched while others read
    // it.
    String text;
    for (Length const* side : sides) {
        if (text.length() > 0)
            text.append(" ");
        // Style sheets know a bare 0, but no other number without a unit.
        if (side->value() == 0 && side->unit() == UQLINEARUNITS_NONE)
            text.append("0");
        else
            text.append(side->toString());
    }
    return m_cssText.keep(std::move(text));
}

}
