#pragma once

#include "rq_core/util/String.h"

namespace qel {

/// A fraction that is shown as a percentage: as the text it was given in, or else as "12.5%". That has single precision: 0.079 gives
/// "7.900001%". One thread at a time, even for const calls.
class Percentage : public Object {
public:
    Percentage() = default;
    /// 0.5 is 50%.
    Percentage(float value)
        : m_value(value)
    {
    }
    /// The text is kept even when it is no percentage; the value is 0 then.
    Percentage(String const& text);

    int hashCode() const override { return toString().hashCode(); }
    bool equals(Object const& other) const override;
    bool equals(Percentage const& other) const { return m_value == other.m_value; }
    String const& toString() const override;

    void setValue(float value);
    /// Takes over the text as well.
    void setValue(Percentage const& other) { *this = other; }

    /// Reads a number with "%" right behind it. Returns false and leaves `value` alone when `text` doesn't begin so.
    static bool parse(String const& text, float* value);

private:
    float m_value = 0;
    /// Empty until it is asked for.
    mutable String m_text;
};

}
