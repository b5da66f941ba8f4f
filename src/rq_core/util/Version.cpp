#include "rq_core/util/Version.h"

#include "rq_core/util/CharTypes.h"

#include <cstdlib>

namespace qel {

namespace {

unsigned int numberIn(WString const& text, int begin, int end)
{
    if (begin >= end)
        return Version::ABSENT;
    return static_cast<unsigned int>(std::strtol(WString(text, begin, end - begin).toString().value(), nullptr, 10));
}

}

Version::Version(unsigned short const* name, int first, int second, int third, int fourth, unsigned short const* suffix)
    : m_name(name)
    , m_numbers{static_cast<unsigned int>(first), static_cast<unsigned int>(second), static_cast<unsigned int>(third),
          static_cast<unsigned int>(fourth)}
    , m_suffix(suffix)
{
    updateVersionString();
}

void Version::parseVersionString(WString const& text)
{
    unsigned short const* const units = text.value();
    int const length = text.length();
    auto const dotFrom = [&](int i) {
        int const dot = text.indexOf(".", i);
        return dot < 0 ? length : dot;
    };
    auto const endOfDigits = [&](int i) {
        while (i < length && isDigit(units[i]))
            ++i;
        return i;
    };
    int const dot1 = dotFrom(0);
    int const dot2 = dotFrom(dot1 + 1);
    int const dot3 = dotFrom(dot2 + 1);
    int nameEnd = dot1;
    while (nameEnd > 0 && isDigit(units[nameEnd - 1]))
        --nameEnd;
    int const suffixBegin = endOfDigits(dot3 + 1);

    // The argument may be a text of this version, so all parts are read first.
    WString name(text, 0, nameEnd);
    WString suffix(text, suffixBegin);
    m_numbers[0] = numberIn(text, nameEnd, dot1);
    m_numbers[1] = numberIn(text, dot1 + 1, dot2);
    m_numbers[2] = numberIn(text, dot2 + 1, endOfDigits(dot2 + 1));
    m_numbers[3] = numberIn(text, dot3 + 1, suffixBegin);
    m_name = std::move(name);
    m_suffix = std::move(suffix);
    updateVersionString();
}

void Version::updateVersionString()
{
    m_versionString = m_name;
    for (int i = 0; i < NUMBERS; ++i) {
        if (m_numbers[i] == ABSENT)
            continue;
        if (i > 0)
            m_versionString.append('.');
        m_versionString.appendInteger(static_cast<int>(m_numbers[i]));
    }
    m_versionString.append(m_suffix);
}

}
