#pragma once

namespace qel {

// 8-bit names in the XML classes are ASCII. Other bytes are widened with their sign, so that they equal no character of a document.

inline unsigned short xmlUnitOf(char byte)
{
    return static_cast<unsigned short>(static_cast<signed char>(byte));
}
inline unsigned short xmlUnitOf(unsigned short unit)
{
    return unit;
}

/// False when either is null.
template<typename Char>
bool isSameXmlName(Char const* a, unsigned short const* b)
{
    if (!a || !b)
        return false;
    for (; xmlUnitOf(*a) == *b; ++a, ++b) {
        if (!*b)
            return true;
    }
    return false;
}

}
