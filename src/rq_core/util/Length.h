#pragma once

#include "rq_core/iface/SharedEnums.h"
#include "rq_core/util/KeptText.h"

namespace qel {

/// A measured length: "12pt". Several threads may read it while none changes it.
class Length : public Object {
public:
    Length() = default;
    Length(float value, UQLinearUnitstag unit)
        : m_value(value)
        , m_unit(unit)
    {
    }
    explicit Length(String const& text) { parse(text, &m_value, &m_unit); }

    float value() const { return m_value; }
    UQLinearUnitstag unit() const { return m_unit; }
    void setValue(float value) { setValue(value, m_unit); }
    void setValue(float value, UQLinearUnitstag unit);
    void setValue(Length const& other) { *this = other; }

    /// The value in another unit; 0 when one of the two can't be converted. Pixels at 0 dpi give infinity.
    float getValueAsUnits(UQLinearUnitstag unit, int dpi) const { return convert(m_value, m_unit, unit, dpi); }
    void convert(UQLinearUnitstag unit, int dpi) { setValue(getValueAsUnits(unit, dpi), unit); }

    /// 1 when this length is greater, -1 when the other is, else 0. Other units are converted, pixels at 96 dpi. Where that can't be done,
    /// the other length counts as 0.
    int compareTo(Length const& other) const;
    /// The same value in the same unit: 1in is not 72pt.
    bool equals(Length const& other) const { return m_value == other.m_value && m_unit == other.m_unit; }
    bool equals(Object const& other) const override;
    int hashCode() const override { return toString().hashCode(); }
    /// Also the length's form in style sheets, which need a unit: without one it says "5unknown".
    String const& toString() const override;

    /// Twips (1/20 pt) per unit; 0 for a unit that can't be converted. An em counts as 7.5 pt.
    static float getFactor(UQLinearUnitstag unit, int dpi);
    static float convert(float value, UQLinearUnitstag from, UQLinearUnitstag to, int dpi);
    /// Reads a number with a unit right behind it; what is missing, wrong or too big becomes 0. Always returns false.
    static bool parse(String const& text, float* value, UQLinearUnitstag* unit);

private:
    float m_value = 0;
    UQLinearUnitstag m_unit = UQLINEARUNITS_NONE;
    KeptText m_text;
};

}
