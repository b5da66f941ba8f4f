#pragma once

#include "rq_core/util/String.h"

namespace qel {

/// A North American telephone number, read from text such as "(800) 555 1212 x 123". formatted() shows it as "800-555-1212x123". All digits
/// count, and an "x" anywhere begins the extension: "Room 5: 555-1212" and "Fax 555-1212" are not valid. Such text stays as it is. One
/// thread at a time.
class PhoneNumber {
public:
    PhoneNumber(String const& text) { parseNumber(text); }
    PhoneNumber(char const* text) { parseNumber(text); }

    void parseNumber(String const& text);
    bool isValid() const { return m_localNumber.length() > 0; }
    bool equals(PhoneNumber const& other) const { return m_formatted.equals(other.m_formatted); }

    String const& text() const { return m_text; }
    String const& formatted() const { return m_formatted; }
    /// Area code and local number; like all parts, empty when the number has none or is not valid.
    String const& digits() const { return m_digits; }
    String const& areaCode() const { return m_areaCode; }
    String const& localNumber() const { return m_localNumber; }
    String const& extension() const { return m_extension; }

private:
    String m_text;
    String m_formatted;
    String m_digits;
    String m_areaCode;
    String m_localNumber;
    String m_extension;
};

}
