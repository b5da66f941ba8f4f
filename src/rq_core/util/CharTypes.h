#pragma once

namespace qel {

/// What an ASCII character is; white space can be control characters too.
enum CharType : unsigned int {
    CHARTYPE_LETTER = 1,
    CHARTYPE_DIGIT = 2,
    CHARTYPE_CONTROL = 4,
    /// Separates the parts of a mail address.
    CHARTYPE_SPECIAL = 8,
    CHARTYPE_WHITE_SPACE = 16,
};

/// The types of the ASCII characters, as bits.
inline constexpr unsigned int CHARTYPES[128] = {
    4, 4, 4, 4, 4, 4, 4, 4, 4, 20, 20, 4, 4, 20, 4, 4, // 0x00: 9, 10 and 13 are white space too
    4, 4, 4, 4, 4, 4, 4, 4, 4, 4, 4, 4, 4, 4, 4, 4,    // 0x10
    16, 0, 8, 0, 0, 0, 0, 0, 8, 8, 0, 0, 8, 0, 8, 0,   //  !"#$%&'()*+,-./
    2, 2, 2, 2, 2, 2, 2, 2, 2, 2, 8, 8, 8, 0, 8, 0,    // 0123456789:;<=>?
    8, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1,    // @ABCDEFGHIJKLMNO
    1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 8, 8, 8, 0, 0,    // PQRSTUVWXYZ[\]^_
    0, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1,    // `abcdefghijklmno
    1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 0, 0, 0, 0, 4,    // pqrstuvwxyz{|}~
};

/// Whether the character has one of these types. Those beyond ASCII have none.
inline bool hasCharType(unsigned int character, unsigned int types)
{
    return character < 128 && (CHARTYPES[character] & types);
}

// These take bytes and units of any type, and are false beyond ASCII.

template<typename Unit>
constexpr bool isDigit(Unit unit)
{
    return unit >= '0' && unit <= '9';
}

template<typename Unit>
constexpr bool isLetterOrDigit(Unit unit)
{
    return isDigit(unit) || (unit >= 'A' && unit <= 'Z') || (unit >= 'a' && unit <= 'z');
}

/// A blank, tab or line end.
template<typename Unit>
constexpr bool isWhiteSpace(Unit unit)
{
    return unit == ' ' || unit == '\t' || unit == '\n' || unit == '\r';
}

// A letter in the other case. Only ASCII letters change, whatever the locale.

template<typename Unit>
constexpr Unit upperCase(Unit unit)
{
    return unit >= 'a' && unit <= 'z' ? static_cast<Unit>(unit - 'a' + 'A') : unit;
}

template<typename Unit>
constexpr Unit lowerCase(Unit unit)
{
    return unit >= 'A' && unit <= 'Z' ? static_cast<Unit>(unit - 'A' + 'a') : unit;
}

}
