/*
 * Checks the conversion of a double to decimal digits, where the value is 0.DIGITS times ten to
 * the power of the reported point. Each call goes through one helper that fills the buffer with
 * dots beforehand and keeps the whole of it, so a comparison covers the digits, the terminator and
 * the bytes that must stay untouched. Tables hold rounding and small buffers; a loop over powers
 * of ten and a run of random decimals cover the range of the type.
 */
#include "rq_core/util/digits.h"

#include <gtest/gtest.h>

#include <cfloat>
#include <cmath>
#include <cstdlib>
#include <random>
#include <string>

namespace {

struct Digits {
    std::string text; ///< the whole buffer, filled with "." before the call
    int point;
    int sign;

    bool operator==(Digits const&) const = default;
};

// Found by GoogleTest for its failure messages. Going through c_str() stops at the first zero, so
// the terminator isn't printed.
void PrintTo(Digits const& digits, std::ostream* out)
{
    *out << digits.text.c_str() << " point " << digits.point << " sign " << digits.sign;
}

Digits digitsOf(double value, int bufferSize, int digits)
{
    // 99 is a point and sign that no test expects, so a result the function forgot to set is
    // noticed.
    Digits result{std::string(static_cast<std::size_t>(bufferSize), '.'), 99, 99};
    EXPECT_EQ(SYSecvt(result.text.data(), bufferSize, digits, &result.point, &result.sign, value), 0u);
    return result;
}

/// Text with its terminator.
std::string terminated(std::string text)
{
    // The zero becomes part of the string's size and is therefore compared like any other byte.
    text.push_back(0);
    return text;
}

}

TEST(Digits, AreRoundedToTheNumberAskedFor)
{
    // A buffer of 10 holds nine digits and the terminator. Digits beyond the number asked for are
    // zeros, and 50 digits are cut to nine. A carry out of the first digit moves the point:
    // 9.99999 with three digits becomes 0.100 times 100, so the point is 2 instead of 1. Asking
    // for none or fewer gives zeros but keeps the point.
    struct {
        double value;
        int digits;
        Digits expected;
    } const cases[] = {
        {1234.5, 4, {terminated("123500000"), 4, 0}}, // half up
        {0.05, 9, {terminated("500000000"), -1, 0}},
        {-2.5, 2, {terminated("250000000"), 1, 1}},
        {9.99999, 3, {terminated("100000000"), 2, 0}},
        {999999, 3, {terminated("100000000"), 7, 0}},
        {123456, 3, {terminated("123000000"), 6, 0}},
        {1e-5, 50, {terminated("100000000"), -4, 0}},
        {7, 0, {terminated("000000000"), 1, 0}},
        {7, -3, {terminated("000000000"), 1, 0}},
    };
    for (auto const& c : cases)
        EXPECT_EQ(digitsOf(c.value, 10, c.digits), c.expected) << c.value << " with " << c.digits;
}

TEST(Digits, CountToFifteen)
{
    // However many digits are asked for, those behind the fifteenth are zeros. This hides the
    // error of binary fractions: 0.1 + 0.2 gives a plain 3.
    struct {
        double value;
        char const* digits;
        int point;
    } const cases[] = {
        {0.1 + 0.2, "30000000000000000000", 0},
        {2 / 3.0, "66666666666666700000", 0},
        {123456789012345.6, "12345678901234500000", 15}, // a whole number that arithmetic has blurred
        {DBL_MAX, "17976931348623200000", 309},
        {DBL_TRUE_MIN, "49406564584124700000", -323},
    };
    // The parentheses keep the macro from taking the commas within the braces for its own.
    for (auto const& c : cases)
        EXPECT_EQ(digitsOf(c.value, 21, 20), (Digits{terminated(c.digits), c.point, 0})) << c.value;
    // Just below a power of ten the carry runs through all digits.
    for (int power = 16; power <= 308; ++power) {
        double const value = std::nextafter(std::strtod(("1e" + std::to_string(power)).c_str(), nullptr), 0);
        EXPECT_EQ(digitsOf(value, 16, 15), (Digits{terminated("100000000000000"), power + 1, 0})) << power;
    }
}

TEST(Digits, GiveBackEveryDecimalOfFourteenDigits)
{
    // A fixed seed gives the same numbers in each run, so a failure can be repeated.
    std::mt19937_64 random(1);
    for (int i = 0; i < 20000; ++i) {
        int const count = static_cast<int>(random() % 14) + 1;
        // The first digit is never 0, as a leading zero would shift the expected point.
        std::string digits = std::to_string(random() % 9 + 1);
        while (static_cast<int>(digits.size()) < count)
            digits += random() % 2 ? '9' : static_cast<char>('0' + random() % 10); // runs of 9 tempt a careless rounding
        // From -300 to 299, which stays clear of overflow and of the denormal numbers with their
        // fewer digits.
        int const point = static_cast<int>(random() % 600) - 300;
        // With "0." in front, the exponent is the expected point: digits "25" and point 3 make
        // 0.25e3, that is 250.
        double const value = std::strtod(("0." + digits + "e" + std::to_string(point)).c_str(), nullptr);
        digits.resize(15, '0');
        EXPECT_EQ(digitsOf(value, 16, 15), (Digits{terminated(digits), point, 0}));
    }
}

TEST(Digits, StayInsideTheBuffer)
{
    // Zero and the names of special values are written without a terminator and cut to the buffer.
    // The minus of "-Inf" is part of the text while the sign stays 0. For 25 the last byte goes to
    // the terminator, so a size of 1 leaves no digit, and a size of 0 writes nothing but still
    // reports the point.
    struct {
        double value;
        int bufferSize;
        int digits;
        Digits expected;
    } const cases[] = {
        {0, 6, 3, {"000...", 1, 0}},
        {-0.0, 2, 3, {"00", 1, 0}},
        {HUGE_VAL, 10, 3, {"Infinity..", -1, 0}},
        {-HUGE_VAL, 4, 3, {"-Inf", -1, 0}},
        {NAN, 3, 3, {"NaN", -1, 0}},
        {25, 3, 9, {terminated("25"), 2, 0}},
        {25, 1, 9, {terminated(""), 2, 0}},
        {25, 0, 9, {"", 2, 0}},
    };
    for (auto const& c : cases)
        EXPECT_EQ(digitsOf(c.value, c.bufferSize, c.digits), c.expected) << c.value << " in " << c.bufferSize;
    int point;
    int sign;
    EXPECT_EQ(SYSecvt(nullptr, 10, 3, &point, &sign, 5), 0xFFFFFFFF);
}
