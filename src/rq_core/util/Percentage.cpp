#include "rq_core/util/Percentage.h"

#include "rq_core/util/CharTypes.h"

#include <cmath>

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
    auto const fraction = static_cast<float>(text.toDouble(0, &end) / 100);
    if (text.value()[end] != '%' || !std::isfinite(fraction))
        return false;
    *value = fraction;
    return true;
}

}
