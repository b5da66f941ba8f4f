/*
 * Reads integers, floating-point numbers and booleans from text and writes numbers as text. Each
 * reader lays a Scanner over the text, skips blanks and moves over what it accepts; what follows
 * the value is no error, and `end`, if given, receives the place where reading stopped. The
 * integer writers share writeInteger(), which fills a fixed area from its end and copies as much
 * as fits. FixedPointText uses integer arithmetic for smaller numbers with few decimals and
 * std::to_chars() for the rest.
 */
#include "rq_core/util/NumberText.h"

#include "rq_core/util/CharTypes.h"

#include <algorithm>
#include <bit>
#include <cassert>
#include <charconv>
#include <cmath>
#include <cstdint>
#include <limits>
#include <type_traits>

namespace qel {

namespace {

constexpr int NUMBER_WINDOW = 128;
constexpr int BOOLEAN_WINDOW = 6;
constexpr int WRITER_AREA = 128;
// Not below any radix that isRadix() accepts, so `digit >= radix` ends a number at letters beyond
// the radix and at other characters alike.
constexpr int NO_DIGIT = 36;

/// 0 to 35, or NO_DIGIT.
template<typename Char>
int digitValue(Char c)
{
    if (isDigit(c))
        return c - '0';
    if (c >= 'a' && c <= 'z')
        return c - 'a' + 10;
    if (c >= 'A' && c <= 'Z')
        return c - 'A' + 10;
    return NO_DIGIT;
}

/// A cursor over the part of the text that a parser may look at.
template<typename Char>
struct Scanner {
    Char const* at;
    Char const* stop;

    // Null text gives an empty range, for which the readers return 0 or false. With a negative
    // length the end is unknown: reading stops at the first character that doesn't fit, such as a
    // terminator, or after `window` characters.
    Scanner(Char const* text, int length, int window)
        : at(text)
        , stop(!text ? text : text + (length < 0 ? window : length))
    {
    }

    bool atEnd() const { return at == stop; }
    bool sees(char c) const { return at != stop && *at == c; }

    bool take(char c)
    {
        if (!sees(c))
            return false;
        ++at;
        return true;
    }

    /// False when nothing but blanks is there.
    bool skipBlanks()
    {
        while (at != stop && isWhiteSpace(*at))
            ++at;
        return at != stop;
    }

    /// True when the sign is "-".
    bool takeSign()
    {
        if (take('-'))
            return true;
        take('+');
        return false;
    }

    bool seesDigit() const { return at != stop && isDigit(*at); }

    /// The word must stand in the text in full; `upper` is its upper-case form.
    bool takeWord(char const* upper)
    {
        Char const* p = at;
        for (; *upper; ++upper, ++p) {
            // Clearing bit 0x20 makes a lower-case letter upper-case: 't', 0x74, becomes 0x54,
            // 'T'. `at` moves only on a full match, so another word can be tried at the same
            // place.
            if (p == stop || (*p & ~0x20) != *upper)
                return false;
        }
        at = p;
        return true;
    }
};

/// Digits and their "0x"; false when the text ends before the first digit.
template<typename Unsigned, typename Char>
bool scanInteger(Scanner<Char>& scan, int radix, Unsigned& magnitude)
{
    if (scan.atEnd())
        return false;
    if (radix == 16 && *scan.at == '0' && scan.stop - scan.at > 1 && scan.at[1] == 'x') {
        scan.at += 2;
        if (scan.atEnd())
            return false;
    }
    // Wide arithmetic: a product of two unsigned shorts would be computed in int.
    unsigned long long value = 0;
    // Too large a number wraps around, and the cast below keeps its low bits: "300" read as an
    // unsigned char is 300 - 256 = 44.
    for (; !scan.atEnd(); ++scan.at) {
        int const digit = digitValue(*scan.at);
        if (digit >= radix)
            break;
        value = value * static_cast<unsigned int>(radix) + static_cast<unsigned int>(digit);
    }
    magnitude = static_cast<Unsigned>(value);
    return true;
}

bool isRadix(int radix)
{
    return radix >= 2 && radix <= 36;
}

template<typename Char>
void report(Char const** end, Char const* at)
{
    if (end)
        *end = at;
}

/// `value` times ten to the power of `exponent`, step by step; ends early where no further step changes anything.
template<typename Value>
Value scaleByTens(Value value, int exponent)
{
    // Zero and infinity end the loop, so even an exponent in the millions takes no more than some
    // hundred steps.
    for (; exponent > 0 && value != 0 && std::isfinite(value); --exponent)
        value *= 10;
    for (; exponent < 0 && value != 0 && std::isfinite(value); ++exponent)
        value /= 10;
    return value;
}

template<typename Char>
int scanExponent(Scanner<Char>& scan)
{
    bool const marked = scan.sees('e') || scan.sees('E');
    // An "e" counts only with a digit or sign behind it: in "2em" reading stops in front of the
    // "e".
    if (!marked || scan.stop - scan.at < 2)
        return 0;
    Char const next = scan.at[1];
    if (next != '-' && next != '+' && !isDigit(next))
        return 0;
    ++scan.at;
    bool const negative = scan.takeSign();
    int exponent = 0;
    for (; scan.seesDigit(); ++scan.at) {
        // Far beyond every floating-point range: more digits change nothing.
        if (exponent < 1000000)
            exponent = exponent * 10 + (*scan.at - '0');
    }
    return negative ? -exponent : exponent;
}

template<typename Value, typename Char>
Value scanMantissa(Scanner<Char>& scan)
{
    Value mantissa = 0;
    for (; scan.seesDigit(); ++scan.at)
        mantissa = mantissa * 10 + static_cast<Value>(*scan.at - '0');
    if (!scan.take('.'))
        return mantissa;
    // Collected as a whole number and divided once, "3.25" being 3 + 25 / 100, since a division
    // for each digit would round each time. Digits beyond the limit are still passed over, so that
    // `end` lies behind them.
    Value fraction = 0;
    Value scale = 1;
    for (; scan.seesDigit(); ++scan.at) {
        // Later digits are below the type's precision, and the scale would overflow.
        if (scale > std::numeric_limits<Value>::max() / 10)
            continue;
        fraction = fraction * 10 + static_cast<Value>(*scan.at - '0');
        scale *= 10;
    }
    return mantissa + fraction / scale;
}

// Returns the place of the terminator, or null for a radix outside 2 to 36. Text that is too long
// loses its end: 12345 in a buffer of 4 becomes "123". With a size of 1 or less nothing is
// written, not even the terminator.
template<typename Char>
Char* writeInteger(
    unsigned long long magnitude, bool negative, Char* buffer, int size, int minDigits, int radix, bool prefix, bool grouping)
{
    if (!isRadix(radix))
        return nullptr;
    if (size <= 1)
        return buffer;
    if (radix != 10)
        grouping = false;

    // Filled from its end, least significant digit first. The minimum is cut so that sign, prefix and separators fit.
    Char area[WRITER_AREA];
    Char* const areaEnd = area + WRITER_AREA;
    Char* at = areaEnd;
    // Grouped, 127 * 3 / 4 = 95 digits need 31 commas and a sign, 127 places in all. Otherwise 125
    // digits leave three places for "-0x".
    int const mostDigits = grouping ? (WRITER_AREA - 1) * 3 / 4 : WRITER_AREA - 3;
    if (minDigits > mostDigits)
        minDigits = mostDigits;

    auto const writeDigits = [&](auto base) {
        // `digits == 0` makes zero come out as "0". Commas don't count toward the minimum: 5 with
        // grouping and four digits is "0,005".
        for (int digits = 0; magnitude != 0 || digits == 0 || digits < minDigits; ++digits) {
            if (grouping && digits > 0 && digits % 3 == 0)
                *--at = ',';
            *--at = static_cast<Char>("0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ"[magnitude % base]);
            magnitude /= base;
        }
    };
    if (radix == 10)
        writeDigits(std::integral_constant<unsigned int, 10>()); // a constant spares the division
    else
        writeDigits(static_cast<unsigned int>(radix));
    // Still back to front, so the "x" comes before its "0" and the sign last: -31 in radix 16 is
    // "-0x1F". An octal number that already begins with "0" gets no second one.
    if (prefix && radix == 16)
        *--at = 'x';
    if (prefix && (radix == 16 || (radix == 8 && *at != '0')))
        *--at = '0';
    if (negative)
        *--at = '-';

    buffer = std::copy_n(at, std::min<std::ptrdiff_t>(areaEnd - at, size - 1), buffer);
    *buffer = 0;
    return buffer;
}

}

// If the radix is not allowed or the text ends before a digit, the result is 0 and `end` is not
// written. `std::type_identity_t` keeps `end` out of the deduction of `Char`, so a plain nullptr
// can be passed.
template<typename Value, typename Char>
Value CPPUTILIntFromString(Char const* text, int length, std::type_identity_t<Char> const** end, int radix)
{
    using Unsigned = std::make_unsigned_t<Value>;
    Scanner<Char> scan(text, length, NUMBER_WINDOW);
    if (!isRadix(radix) || !scan.skipBlanks())
        return 0;
    bool const negative = scan.takeSign();
    Unsigned magnitude;
    if (!scanInteger(scan, radix, magnitude))
        return 0;
    report(end, scan.at);
    // Negated as unsigned, where wrapping is defined: "-2147483648" reaches the lowest int,
    // although no int holds its magnitude.
    return static_cast<Value>(negative ? static_cast<Unsigned>(0u - magnitude) : magnitude);
}

// Takes no sign: "-5" gives 0 with `end` at the "-".
template<typename Value, typename Char>
Value CPPUTILUnsignedIntFromString(Char const* text, int length, std::type_identity_t<Char> const** end, int radix)
{
    Scanner<Char> scan(text, length, NUMBER_WINDOW);
    Value value;
    if (!isRadix(radix) || !scan.skipBlanks() || !scanInteger(scan, radix, value))
        return 0;
    report(end, scan.at);
    return value;
}

template<typename Value, typename Char>
Value CPPUTILFloatFromString(Char const* text, int length, std::type_identity_t<Char> const** end)
{
    Scanner<Char> scan(text, length, NUMBER_WINDOW);
    if (!scan.skipBlanks())
        return 0;
    bool const negative = scan.takeSign();
    if (scan.atEnd())
        return 0;
    Value const mantissa = scanMantissa<Value>(scan);
    int const exponent = scanExponent(scan);
    report(end, scan.at);
    return scaleByTens(negative ? -mantissa : mantissa, exponent);
}

// Text that is no boolean gives false as well; `end` then points at its first character that is
// not blank.
template<typename Char>
bool CPPUTILBooleanFromString(Char const* text, int length, std::type_identity_t<Char> const** end)
{
    Scanner<Char> scan(text, length, BOOLEAN_WINDOW);
    if (!scan.skipBlanks())
        return false;
    // The whole word goes first; otherwise "TRUE" would be taken as "T" and `end` would point at
    // "RUE".
    bool const value = scan.takeWord("TRUE") || scan.takeWord("T") || scan.take('1');
    if (!value && !scan.takeWord("FALSE") && !scan.takeWord("F"))
        scan.take('0');
    report(end, scan.at);
    return value;
}

template<typename Value, typename Char>
Char* CPPUTILIntToString(Value value, Char* buffer, int size, int minDigits, int radix, bool prefix, bool grouping)
{
    // Widening turns -5 into 2^64 - 5, and 0 minus that is 5. The lowest long long gets its
    // magnitude, 2^63, in the same way.
    auto const wide = static_cast<unsigned long long>(value);
    return writeInteger(value < 0 ? 0 - wide : wide, value < 0, buffer, size, minDigits, radix, prefix, grouping);
}

template<typename Value, typename Char>
Char* CPPUTILUnsignedIntToString(Value value, Char* buffer, int size, int minDigits, int radix, bool prefix, bool grouping)
{
    return writeInteger(value, false, buffer, size, minDigits, radix, prefix, grouping);
}

// The templates are defined in a source file, so others can link only against the types listed
// here; a further type needs its own line.
#define INSTANTIATE_FOR(Char)                                                                                                              \
    template int CPPUTILIntFromString(Char const*, int, Char const**, int);                                                                \
    template short CPPUTILIntFromString(Char const*, int, Char const**, int);                                                              \
    template long long CPPUTILIntFromString(Char const*, int, Char const**, int);                                                          \
    template unsigned char CPPUTILUnsignedIntFromString(Char const*, int, Char const**, int);                                              \
    template unsigned short CPPUTILUnsignedIntFromString(Char const*, int, Char const**, int);                                             \
    template unsigned int CPPUTILUnsignedIntFromString(Char const*, int, Char const**, int);                                               \
    template float CPPUTILFloatFromString(Char const*, int, Char const**);                                                                 \
    template double CPPUTILFloatFromString(Char const*, int, Char const**);                                                                \
    template bool CPPUTILBooleanFromString(Char const*, int, Char const**);                                                                \
    template Char* CPPUTILIntToString(int, Char*, int, int, int, bool, bool);                                                              \
    template Char* CPPUTILIntToString(short, Char*, int, int, int, bool, bool);                                                            \
    template Char* CPPUTILIntToString(long long, Char*, int, int, int, bool, bool);                                                        \
    template Char* CPPUTILUnsignedIntToString(unsigned char, Char*, int, int, int, bool, bool);                                            \
    template Char* CPPUTILUnsignedIntToString(unsigned short, Char*, int, int, int, bool, bool);                                           \
    template Char* CPPUTILUnsignedIntToString(unsigned int, Char*, int, int, int, bool, bool);                                             \
    template Char* CPPUTILUnsignedIntToString(unsigned long long, Char*, int, int, int, bool, bool);

INSTANTIATE_FOR(char)
INSTANTIATE_FOR(unsigned short)

namespace {

__extension__ using Uint128 = unsigned __int128;

// Up to here a number fits 64 bits with all its decimals.
constexpr double SHORT_LIMIT = 1e12;
constexpr int SHORT_DECIMALS = 6;

/// The text of a short number, in half the time that std::to_chars() takes: as a whole number of its last decimals, rounded exactly,
/// halves to even.
char* writeShort(char* out, double value, int decimals)
{
    constexpr std::uint64_t POWERS[SHORT_DECIMALS + 1] = {1, 10, 100, 1000, 10000, 100000, 1000000};
    constexpr std::uint64_t LEADING_BIT = 1ull << 52;
    assert(std::fabs(value) < SHORT_LIMIT && decimals >= 0 && decimals <= SHORT_DECIMALS);
    // The value is `mantissa` divided by two to the power of `shift`; from 100 on nothing is left of it.
    auto const bits = std::bit_cast<std::uint64_t>(std::fabs(value));
    Uint128 const mantissa = LEADING_BIT | (bits & (LEADING_BIT - 1));
    // Below the limit the shift is at least 13, so `shift - 1` is never negative. Zero and
    // subnormal numbers, which have no leading bit, end up at 100 and so come out as 0.
    int const shift = std::min(1075 - static_cast<int>(bits >> 52), 100);
    Uint128 const scaled = mantissa * POWERS[decimals];
    // Just under one half is added, or exactly one half where the number cut off at the shift is
    // odd: 2.5 goes to 2 and 3.5 to 4. With two decimals 0.125 is 12.5 hundredths and becomes
    // "0.12".
    Uint128 const belowHalf = (Uint128{1} << (shift - 1)) - 1;
    auto const rounded = static_cast<std::uint64_t>((scaled + belowHalf + (scaled >> shift & 1)) >> shift);

    if (std::signbit(value))
        *out++ = '-';
    out = std::to_chars(out, out + 20, rounded / POWERS[decimals]).ptr;
    std::uint64_t fraction = rounded % POWERS[decimals];
    if (fraction == 0)
        return out;
    *out = '.';
    // Filled from the right, so zeros in front stay: 3.05 with three decimals has the fraction 50,
    // written as "050" and then cut to "05". The cutting ends at a digit because the fraction is
    // not 0.
    for (int i = decimals; i > 0; --i, fraction /= 10)
        out[i] = static_cast<char>('0' + fraction % 10);
    out += decimals + 1;
    while (out[-1] == '0')
        --out;
    return out;
}

char* writeLong(char* out, char* end, double value, int decimals)
{
    out = std::to_chars(out, end, value, std::chars_format::fixed, decimals).ptr;
    // Without decimals the zeros at the end belong to the number: 100 must not become "1".
    if (decimals == 0 || !std::isfinite(value))
        return out;
    while (out[-1] == '0')
        --out;
    return out[-1] == '.' ? out - 1 : out;
}

}

// `decimals` is an upper limit, since zeros at the end are dropped: 2.5 with three decimals is
// "2.5". A negative value stands for 6.
FixedPointText::FixedPointText(double value, int decimals)
{
    // The smallest double, 2^-1074, has exactly 1074 decimals; further ones could only be zeros.
    constexpr int MOST_DECIMALS = 1074;
    decimals = decimals < 0 ? 6 : std::min(decimals, MOST_DECIMALS);
    // A NaN fails the comparison and infinity is too large, so both go to writeLong().
    bool const isShort = decimals <= SHORT_DECIMALS && std::fabs(value) < SHORT_LIMIT;
    char* const end = isShort ? writeShort(m_text, value, decimals) : writeLong(m_text, m_text + sizeof m_text - 1, value, decimals);
    *end = 0;
    m_length = static_cast<int>(end - m_text);
}

}
