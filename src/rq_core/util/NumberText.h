#pragma once

#include <type_traits>

namespace qel {

// Numbers and truth values in text, for `char` and for `unsigned short` (UTF-16) characters. Nothing here allocates, throws or
// follows the host's locale.
//
// A parser reads at most `length` characters, or up to 128 (6 for a truth value) when `length` is negative; a zero character ends
// the text in any case, and null is an empty text. Text that is no number gives 0. `end`, when not null, receives the first character that
// was not consumed; it stays as it was when the text ends before a number could begin, so preset it.
//
// Besides the types of Number.h there is only `long long` for a `Value`, not std::int64_t.

/// Blanks, an optional sign and digits; in radix 16 also "0x". Too many digits wrap around.
template<typename Value, typename Char>
Value CPPUTILIntFromString(Char const* text, int length, std::type_identity_t<Char> const** end, int radix);

/// Blanks and digits; in radix 16 also "0x". There is no sign: "-5" gives 0.
template<typename Value, typename Char>
Value CPPUTILUnsignedIntFromString(Char const* text, int length, std::type_identity_t<Char> const** end, int radix);

/// Blanks, an optional sign, digits, fraction and exponent, computed in `Value` itself: a few last places off strtod().
template<typename Value, typename Char>
Value CPPUTILFloatFromString(Char const* text, int length, std::type_identity_t<Char> const** end);

/// Text that begins with "t" or "1" is true, in any case and behind blanks: also "today" and "10". Everything else is false.
template<typename Char>
bool CPPUTILBooleanFromString(Char const* text, int length, std::type_identity_t<Char> const** end);

/// Writes at most `size` characters, terminator included, and returns where the terminator stands. A longer text loses its last
/// digits. With `size` below 2 nothing is written and `buffer` is returned; a radix outside 2 to 36 gives null.
/// `prefix` asks for "0" (radix 8) or "0x" (radix 16), `grouping` for a "," every three digits (radix 10).
template<typename Value, typename Char>
Char* CPPUTILIntToString(Value value, Char* buffer, int size, int minDigits, int radix, bool prefix, bool grouping);

template<typename Value, typename Char>
Char* CPPUTILUnsignedIntToString(Value value, Char* buffer, int size, int minDigits, int radix, bool prefix, bool grouping);

/// A floating-point number as every text of the library shows it: fixed point, "." whatever the locale, no trailing zeros.
class FixedPointText {
public:
    /// `decimals` digits at most behind the point; -1 stands for six.
    explicit FixedPointText(double value, int decimals = -1);

    char const* text() const { return m_text; }
    int length() const { return m_length; }

private:
    // A sign, 309 digits, the point and the 1074 decimals that a double can have.
    char m_text[1 + 309 + 1 + 1074 + 1];
    int m_length;
};

}
