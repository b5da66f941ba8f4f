#pragma once

#include <algorithm>
#include <cstddef>

namespace qel {

/// Holds the text of utf16<"text">.
template<std::size_t SIZE>
struct Utf16Literal {
    consteval Utf16Literal(char const (&text)[SIZE])
    {
        std::transform(text, text + SIZE, units, [](char c) -> unsigned short { return (c & 0x80) == 0 ? c : throw "only ASCII"; });
    }
    consteval Utf16Literal(char16_t const (&text)[SIZE]) { std::copy_n(text, SIZE, units); }

    unsigned short units[SIZE];
};

/// A literal as terminated UTF-16 text: utf16<"text">, and utf16<u"Müller"> where it isn't ASCII.
template<Utf16Literal TEXT>
inline constexpr unsigned short const* utf16 = TEXT.units;

}
