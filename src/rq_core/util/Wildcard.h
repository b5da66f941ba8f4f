#pragma once

namespace qel {

/// A byte or a UTF-16 unit as a number: bytes widen by zero extension.
inline unsigned short unitOf(char c)
{
    return static_cast<unsigned char>(c);
}
inline unsigned short unitOf(unsigned short unit)
{
    return unit;
}

/// Whether the whole text fits the pattern. "?" stands for one unit and "*" for any run of units, but a run ends at the first unit
/// that equals the pattern's next one and is never made longer: "abcbd" does not match "*bd". A "?" right after a "*" is skipped.
template<typename Text, typename Pattern>
bool matchesWildcards(Text const* text, Pattern const* pattern)
{
    for (;;) {
        if (*text && (*pattern == '?' || unitOf(*pattern) == unitOf(*text))) {
            ++text;
            ++pattern;
            continue;
        }
        if (*pattern != '*')
            return !*text && !*pattern;
        while (*pattern == '*' || *pattern == '?')
            ++pattern;
        if (!*pattern)
            return true;
        while (*text && unitOf(*text) != unitOf(*pattern))
            ++text;
        if (!*text)
            return false;
    }
}

}
