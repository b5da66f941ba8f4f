/*
 * Converts lengths through a common measure: each unit has a factor in twips, and the quotient of
 * two factors leads from one unit to another. Comparing works this way, while equality takes
 * number and unit as they are. The text is written on first demand and kept until the value
 * changes.
 */
#include "rq_core/util/Length.h"

#include "rq_core/util/EnumText.h"
#include "rq_core/util/NumberText.h"

#include <cmath>

namespace qel {

void Length::setValue(float value, UQLinearUnitstag unit)
{
    m_value = value;
    m_unit = unit;
    // Otherwise toString() and hashCode() would go on giving the old length.
    m_text.clear();
}

int Length::compareTo(Length const& other) const
{
    // 1in against 72pt: 72 * 20 / 1440 is 1, so the result is 0.
    float const otherValue = other.getValueAsUnits(m_unit, 96);
    return (m_value > otherValue) - (m_value < otherValue);
}

bool Length::equals(Object const& other) const
{
    auto const* length = dynamic_cast<Length const*>(&other);
    return length && equals(*length);
}

String const& Length::toString() const
{
    if (String const* const kept = m_text.find())
        return *kept;
    String text;
    text.appendDouble(m_value) << m_unit;
    return m_text.keep(std::move(text));
}

float Length::getFactor(UQLinearUnitstag unit, int dpi)
{
    switch (unit) {
    case UQLINEARUNITS_EM:
        return 150;
    case UQLINEARUNITS_CM:
        return 566.93f;
    case UQLINEARUNITS_MM:
        return 56.693f;
    case UQLINEARUNITS_IN:
        return 1440;
    case UQLINEARUNITS_PX:
        // 15 at 96 dpi. The cast keeps fractions: 100 dpi gives 14.4, not 14.
        return 1440 / static_cast<float>(dpi);
    case UQLINEARUNITS_PT:
        return 20;
    case UQLINEARUNITS_PC:
        return 240;
    default:
        return 0;
    }
}

float Length::convert(float value, UQLinearUnitstag from, UQLinearUnitstag to, int dpi)
{
    // So a unit without a factor keeps its value, too.
    if (from == to)
        return value;
    float const fromFactor = getFactor(from, dpi);
    float const toFactor = getFactor(to, dpi);
    if (fromFactor == 0 || toFactor == 0)
        return 0;
    return value * fromFactor / toFactor;
}

bool Length::parse(String const& text, float* value, UQLinearUnitstag* unit)
{
    char const* end = text.value();
    auto const number = static_cast<float>(CPPUTILFloatFromString<double>(text.value(), -1, &end));
    *value = std::isfinite(number) ? number : 0;
    *unit = toUQLinearUnits(end);
    return false;
}

}
