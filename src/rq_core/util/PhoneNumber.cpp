#include "rq_core/util/PhoneNumber.h"

#include "rq_core/util/CharTypes.h"

namespace qel {

namespace {

constexpr int AREA_DIGITS = 3;
constexpr int LOCAL_DIGITS = 7;

}

void PhoneNumber::parseNumber(String const& text)
{
    m_text = text;
    String number;
    String extension;
    int extensionMarks = 0;
    for (char const* c = m_text.value(); *c; ++c) {
        if (isDigit(*c))
            (extensionMarks == 0 ? number : extension).append(*c);
        else if (*c == 'x' || *c == 'X')
            ++extensionMarks;
    }
    bool const hasCountryCode = *number.value() == '1';
    m_digits.setValue(number.value(), hasCountryCode ? 1 : 0);
    int const areaDigits = m_digits.length() - LOCAL_DIGITS;
    if (extensionMarks > 1 || (areaDigits != 0 && areaDigits != AREA_DIGITS)) {
        for (String* part : {&m_digits, &m_areaCode, &m_localNumber, &m_extension})
            part->setLength(0);
        m_formatted = m_text;
        return;
    }

    m_areaCode.setValue(m_digits.value(), 0, areaDigits);
    m_localNumber.setValue(m_digits.value(), areaDigits);
    m_extension = extension;
    m_formatted = m_areaCode;
    if (areaDigits > 0)
        m_formatted.append('-');
    m_formatted.append(m_localNumber, 0, 3).append('-').append(m_localNumber, 3);
    if (extension.length() > 0)
        m_formatted.append('x').append(extension);
}

}
