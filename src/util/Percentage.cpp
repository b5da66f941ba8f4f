/*
 * Holds a fraction and its text, so that "50%" has the value 0.5. Setting a value empties the
 * text, and toString() writes it when it is next asked for.
 */
#include "util/Percentage.h"

#include "util/CharTypes.h"

namespace qel {

Percentage::Percentage(String const& text)
    : m_text(text)
{
    parse(text, &m_value);
}

bool Percentage::equals(Object const& other) const
{
    auto const* percentage = dynamic_cast<Percentage const*>(&other);
    return percentage && equals(*percentage);
}

String const& Percentage::toString() const
{
    if (m_text.length() == 0)
        m_text.appendDouble(m_value * 100, 6).append('%');
    return m_text;
}

void Percentage::setValue(float value)
{
    m_value = value;
    m_text.setLength(0);
}

bool Percentage::parse(String const& text, float* value)
{
    char const first = *text.value();
    if (first != '+' && first != '-' && !isDigit(first))
        return false;
    int end = 0;
    double const number = text.toDouble(0, &end);
    // What follows the percent sign isn't looked at. On failure the caller's value stays
    // untouched.
    if (text.value()[end] != '%')
        return false;
    *value = static_cast<float>(number / 100);
    return true;
}

}
