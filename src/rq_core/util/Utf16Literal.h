#pragma once

#include <algorithm>
#include <cstddef>

namespace qel {

/// What utf16<"text"> is made of.
template<std::size_t SIZE>
struct Utf16Literal {
    consteval Utf16Literal(char const (&text)[SIZE])
    {
        std::transform(text, text + SIZE, units, [](char c) -> unsigned short { return c >= 0 ? c : throw "only ASCII"; });
    }
    consteval Utf16Literal(char16_t const (&text)[SIZE]) { std::copy_n(text, SIZE, units); }

    unsigned short units[SIZE];
};

/// An ASCII literal as terminated UTF-16 text, ready at compile time. Other characters compile in a u"literal" only.
template<Utf16Literal TEXT>
inline constexpr unsigned short const* utf16 = TEXT.units;

}
