#pragma once

// UTF-16 text in buffers of the caller, which end with a zero unit and must have room for the result.

extern "C" {

/// In units without the terminator. All sizes here are in units.
unsigned int SPStringLength(unsigned short const* text);
unsigned short* SPStringCopy(unsigned short* to, unsigned short const* from);
unsigned short* SPStringConcat(unsigned short* to, unsigned short const* more);
/// Cuts the result so that it fits a buffer of `size` units, terminator included. A surrogate pair is kept whole or left out.
unsigned short* SPStringConcatFixedLen(unsigned short* to, unsigned short const* more, unsigned int size);
/// -1, 0 or 1.
int SPStringCompare(unsigned short const* a, unsigned short const* b);
/// Folds ASCII letters only.
int SPStringCompareIgnoreCase(unsigned short const* a, unsigned short const* b);
/// The first place of `pattern`, or null, also for an empty pattern.
unsigned short const* SPSubstringFind(unsigned short const* text, unsigned short const* pattern);
/// Replaces the first place of `pattern`. Null when there is none.
unsigned short* SPSubstringReplace(unsigned short* text, unsigned short const* pattern, unsigned short const* replacement);
/// Keeps the low byte of every unit and ends at the first that is 0. `to` may be the text itself. Not for paths: see qel::SystemPath.
char* SPStringToBytes(char* to, unsigned short const* text);
/// Widens every byte with zeros.
unsigned short* SPBytesToString(unsigned short* to, char const* text);
}

namespace qel {

inline bool isHighSurrogate(unsigned int unit)
{
    return unit >> 10 == 0xD800 >> 10;
}

inline bool isLowSurrogate(unsigned int unit)
{
    return unit >> 10 == 0xDC00 >> 10;
}

/// The character that a surrogate pair stands for.
inline unsigned int joinSurrogates(unsigned int high, unsigned int low)
{
    return 0x10000 + ((high - 0xD800) << 10) + (low - 0xDC00);
}

/// Whether a byte of UTF-8 belongs to the character before it.
inline bool isContinuation(unsigned int byte)
{
    return byte >> 6 == 0b10;
}

/// Writes a character as UTF-8, at most 4 bytes, and returns the place behind them.
inline unsigned char* writeUTF8(unsigned char* out, unsigned int character)
{
    auto const continuation = [](unsigned int bits) { return static_cast<unsigned char>(0x80 | (bits & 0x3F)); };
    if (character < 0x80) {
        *out++ = static_cast<unsigned char>(character);
    } else if (character < 0x800) {
        *out++ = static_cast<unsigned char>(0xC0 | character >> 6);
        *out++ = continuation(character);
    } else if (character < 0x10000) {
        *out++ = static_cast<unsigned char>(0xE0 | character >> 12);
        *out++ = continuation(character >> 6);
        *out++ = continuation(character);
    } else {
        *out++ = static_cast<unsigned char>(0xF0 | character >> 18);
        *out++ = continuation(character >> 12);
        *out++ = continuation(character >> 6);
        *out++ = continuation(character);
    }
    return out;
}

}
