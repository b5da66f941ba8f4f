#pragma once

#include "rq_core/iface/SharedRecords.h"
#include "rq_core/iface/UQCSS.h"
#include "rq_core/util/Length.h"

#include <initializer_list>

namespace qel {

/// Lengths for the four sides of a box, such as margins. Arguments run left, top, right, bottom. While none changes them, several threads
/// may read them; only toString() is for one at a time.
class LengthRect : public Object2, public UQCSS::PropertyValue {
public:
    LengthRect() = default;
    LengthRect(float left, float top, float right, float bottom, UQLinearUnitstag unit);
    LengthRect(GDIRECTtag const& rect, UQLinearUnitstag unit);
    LengthRect(Length const& left, Length const& top, Length const& right, Length const& bottom);
    LengthRect(LengthRect const& other)
        : LengthRect(other.m_left, other.m_top, other.m_right, other.m_bottom)
    {
    }
    LengthRect& operator=(LengthRect const& other)
    {
        set(other);
        return *this;
    }

    Length& left() { return m_left; }
    Length& top() { return m_top; }
    Length& right() { return m_right; }
    Length& bottom() { return m_bottom; }
    Length const& left() const { return m_left; }
    Length const& top() const { return m_top; }
    Length const& right() const { return m_right; }
    Length const& bottom() const { return m_bottom; }

    void set(GDIRECTtag const& rect, UQLinearUnitstag unit) { set(LengthRect(rect, unit)); }
    void set(Length const& length) { set(length, length, length, length); }
    /// The units stay. A new LengthRect has none: there say set(5, UQLINEARUNITS_PX).
    void set(float value);
    void set(float value, UQLinearUnitstag unit) { set(Length(value, unit)); }
    void set(Length const& left, Length const& top, Length const& right, Length const& bottom);
    void set(LengthRect const& other);

    /// Whether all values are 0, in whatever units.
    bool isNull() const;
    bool equals(LengthRect const& other) const;
    bool equals(Object const& other) const override;
    int hashCode() const override;
    String const& toString() const override;
    /// The shortest form for a margin or padding: "1pt 2pt".
    String const& toCSSString() const override;

private:
    String const& writeCSS(std::initializer_list<Length const*> sides) const;

    Length m_left;
    Length m_right;
    Length m_top;
    Length m_bottom;
    KeptText m_cssText;
};

}
