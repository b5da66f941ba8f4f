#pragma once

#include "rq_core/util/SettableValue.h"
#include "rq_core/util/WString.h"

namespace qel {

/// A length of time as in ISO 8601 and XML Schema, 'P1Y2M3DT4H5M6.5S'. Any field may be missing; all share one sign, '-P1DT12H'. Only
/// seconds keep a fraction, in single precision: 'PT1.5H' is one hour. There are no weeks.
class Duration : public Object2 {
public:
    // The first argument gives the sign; signs of the others are ignored.
    Duration(int years, int months, int days, int hours, int minutes, int seconds);
    Duration(int years, int months, int days, int hours, int minutes, double seconds);
    Duration(int days, int hours, int minutes, int seconds);
    Duration(int days, int hours, int minutes, double seconds);
    Duration(int years, int months);
    explicit Duration(unsigned short const* text) { parseDurationString(text); }
    explicit Duration(char const* text)
        : Duration(WString(text).value())
    {
    }
    ~Duration() override;

    int hashCode() const override;
    /// A missing field equals 0.
    bool equals(Object const& other) const override;
    String const& toString() const override;

    /// Null and the empty text give no fields and the sign 0. A wrong text throws IllegalArgumentException; the fields before the fault are
    /// set then.
    void parseDurationString(unsigned short const* text);

    /// 1 or -1; 0 for an empty text.
    int m_sign = 0;
    // Never negative; 0 when not set.
    SettableValue<int> m_years;
    SettableValue<int> m_months;
    SettableValue<int> m_days;
    SettableValue<int> m_hours;
    SettableValue<int> m_minutes;
    SettableValue<float> m_seconds;
};

}
