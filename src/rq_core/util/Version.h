#pragma once

#include "rq_core/util/WString.h"

namespace qel {

/// A version such as "Product 10.5.2.1 beta": a name, up to four numbers and a suffix. One thread at a time.
class Version {
public:
    /// In place of a number that isn't there.
    static constexpr unsigned int ABSENT = 0xFFFFFFFF;

    /// -1 stands for a number that isn't there.
    Version(unsigned short const* name, int first, int second, int third, int fourth, unsigned short const* suffix);
    Version(WString const& text) { parseVersionString(text); }
    Version(unsigned short const* text) { parseVersionString(text); }

    /// Takes the text apart at its first three dots. A suffix is only found behind the third, and else dropped: "1.2-rc1" becomes "1.2".
    /// Blanks around the numbers stay with the name and the suffix: "Product " and " beta".
    void parseVersionString(WString const& text);
    /// Makes versionString() from the parts.
    void updateVersionString();

    WString const& name() const { return m_name; }
    /// The numbers count from 0.
    unsigned int number(int i) const { return i >= 0 && i < NUMBERS ? m_numbers[i] : ABSENT; }
    WString const& suffix() const { return m_suffix; }
    WString const& versionString() const { return m_versionString; }

private:
    static constexpr int NUMBERS = 4;

    WString m_name;
    unsigned int m_numbers[NUMBERS];
    WString m_suffix;
    WString m_versionString;
};

}
