#pragma once

namespace qel {

/// A character and the reference that names it, such as "&nbsp;".
struct XmlEntity {
    template<unsigned int SIZE>
    constexpr XmlEntity(unsigned int character, char const (&text)[SIZE])
        : codePoint(character)
        , reference(text)
        , length(SIZE - 1)
    {
    }

    unsigned int codePoint;
    char const* reference;
    unsigned int length;
};

/// Characters from U+00A0 on that have a name in HTML, by code point.
extern XmlEntity const XmlEntityTable[246];

}
