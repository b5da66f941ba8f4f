/*
 * Turns every three bytes into four base64 digits and pads a shorter last group with "=".
 */
#pragma once

#include <string>
#include <string_view>

/// The bytes as text, for "data:" URLs.
inline std::string base64(std::string_view bytes)
{
    constexpr char DIGITS[] = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
    std::string out;
    for (std::size_t i = 0; i < bytes.size(); i += 3) {
        std::string_view const group = bytes.substr(i, 3);
        unsigned int bits = 0;
        for (std::size_t j = 0; j < 3; ++j)
            bits = bits << 8 | (j < group.size() ? static_cast<unsigned char>(group[j]) : 0);
        // A lone "M" is 0x4D0000 in `bits`: digits 19 and 16 give "TQ", then "==" follows.
        for (std::size_t j = 0; j < 4; ++j)
            out += j <= group.size() ? DIGITS[bits >> (18 - 6 * j) & 63] : '=';
    }
    return out;
}
