#pragma once

namespace qel {

// Unicode characters, one at a time. Whole buffers go through the coders of UTF8Coder.h.

inline bool isHighSurrogate(unsigned int unit)
{
    return unit >> 10 == 0xD800 >> 10;
}
inline bool isLowSurrogate(unsigned int unit)
{
    return unit >> 10 == 0xDC00 >> 10;
}

/// Takes the character at `units`, before `end`. A surrogate without its partner comes as it is.
inline unsigned int takeCharacter(unsigned short const*& units, unsigned short const* end)
{
    unsigned int const unit = *units++;
    if (!isHighSurrogate(unit) || units == end || !isLowSurrogate(*units))
        return unit;
    return 0x10000 + ((unit - 0xD800) << 10) + (*units++ - 0xDC00u);
}

/// Whether the character can stand in text: neither a lone surrogate nor U+FFFE or U+FFFF.
inline bool isTextCharacter(unsigned int character)
{
    return character < 0xD800 || (character >= 0xE000 && character != 0xFFFE && character != 0xFFFF);
}

/// Writes a character in 1 to 4 bytes and returns the place behind them.
inline unsigned char* putUtf8(unsigned char* out, unsigned int character)
{
    auto const first = [](unsigned int bits) { return static_cast<unsigned char>(bits); };
    auto const next = [](unsigned int bits) { return static_cast<unsigned char>(0x80 | (bits & 0x3F)); };
    if (character < 0x80) {
        out[0] = first(character);
        return out + 1;
    }
    if (character < 0x800) {
        out[0] = first(0xC0 | character >> 6);
        out[1] = next(character);
        return out + 2;
    }
    if (character < 0x10000) {
        out[0] = first(0xE0 | character >> 12);
        out[1] = next(character >> 6);
        out[2] = next(character);
        return out + 3;
    }
    out[0] = first(0xF0 | character >> 18);
    out[1] = next(character >> 12);
    out[2] = next(character >> 6);
    out[3] = next(character);
    return out + 4;
}

}
