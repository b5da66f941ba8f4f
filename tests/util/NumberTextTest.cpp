/*
 * Tests the template functions that turn text into integers, floating-point and truth values, and
 * those that write integers and fixed-point numbers. Parsers run through parse(), which feeds them
 * the same characters in 8 and 16 bits and records the value with the count of characters taken.
 * Two tests use random numbers from fixed seeds and take the C library's strtod() and snprintf()
 * as the measure.
 */
#include "rq_core/util/NumberText.h"

#include "rq_core/util/String.h"

#include <gtest/gtest.h>

#include <cfloat>
#include <climits>
#include <cmath>
#include <random>
#include <string>

namespace {

/// A parser's value with the number of characters it took; -1 when it left the end pointer alone.
template<typename Value>
struct Parsed {
    Value value;
    int taken;

    // Compares values with ==, so -0.0 passes for 0.0 and NaN would match nothing.
    bool operator==(Parsed const&) const = default;
};

// The parser has to be generic, since it is called with pointers to both character types. Text
// must be ASCII, as each character is merely widened.
template<typename Value, typename Parser>
Parsed<Value> parse(std::string const& text, Parser parser)
{
    char const* end = nullptr;
    Value const value = parser(text.c_str(), &end);
    // The same characters as UTF-16 must give the same answer.
    std::u16string const wide(text.begin(), text.end());
    auto const* wideText = reinterpret_cast<unsigned short const*>(wide.c_str());
    unsigned short const* wideEnd = nullptr;
    EXPECT_EQ(parser(wideText, &wideEnd), value) << text;
    int const taken = end ? static_cast<int>(end - text.c_str()) : -1;
    EXPECT_EQ(wideEnd ? static_cast<int>(wideEnd - wideText) : -1, taken) << text;
    return {value, taken};
}

// A length of -1 reads up to the terminating zero.
template<typename Value>
Parsed<Value> parseInt(std::string const& text, int radix, int length = -1)
{
    return parse<Value>(text, [=](auto const* at, auto** end) { return qel::CPPUTILIntFromString<Value>(at, length, end, radix); });
}

Parsed<double> parseDouble(std::string const& text)
{
    return parse<double>(text, [](auto const* at, auto** end) { return qel::CPPUTILFloatFromString<double>(at, -1, end); });
}

// The size is what the function is told, and may be less than the buffer has. A null result is
// turned into the word "null" so that it can be compared like a text.
std::string written(long long value, int minDigits, int radix, bool prefix, bool grouping, int size = 200)
{
    std::string buffer(200, '#');
    char const* const end = qel::CPPUTILIntToString(value, buffer.data(), size, minDigits, radix, prefix, grouping);
    return end ? buffer.substr(0, static_cast<std::size_t>(end - buffer.data())) : "null";
}

}

// An end at the start, count 0, means that no digit fitted; an end left alone, count -1, means
// that the radix was refused. One sign is taken even if no digit follows, so "+-5" gives 1.
// Overflow doesn't stop the reading: 4294967296 wraps to 0 with all ten characters taken.
TEST(NumberText, ParsesSignedIntegers)
{
    struct {
        char const* text;
        int radix;
        Parsed<int> parsed;
    } const cases[] = {
        {"  -42abc", 10, {-42, 5}},
        {"ff", 16, {255, 2}},
        {"0x1f", 16, {31, 4}},
        {"0X1f", 16, {0, 1}}, // only a lower-case x is a prefix
        {"z", 36, {35, 1}},
        {"9", 8, {0, 0}},
        {"4294967296", 10, {0, 10}}, // wraps
        {"-2147483648", 10, {INT_MIN, 11}},
        {"5", 1, {0, -1}},
        {"5", 37, {0, -1}},
        {"+-5", 10, {0, 1}},
    };
    for (auto const& c : cases)
        EXPECT_EQ(parseInt<int>(c.text, c.radix), c.parsed) << c.text;
    EXPECT_EQ(parseInt<short>("70000", 10), (Parsed<short>{4464, 5}));
    EXPECT_EQ(parseInt<long long>("-9223372036854775808", 10), (Parsed<long long>{LLONG_MIN, 20}));
}

// When blanks, a sign or a prefix use up the length, the end pointer is left alone, unlike for a
// wrong digit within the length.
TEST(NumberText, KeepsToTheGivenLength)
{
    EXPECT_EQ(parseInt<int>("1234", 10, 2), (Parsed<int>{12, 2}));
    EXPECT_EQ(parseInt<int>("   5", 10, 3), (Parsed<int>{0, -1}));
    EXPECT_EQ(parseInt<int>("-5", 10, 1), (Parsed<int>{0, -1}));
    EXPECT_EQ(parseInt<int>("0x5", 16, 2), (Parsed<int>{0, -1}));
}

// Blanks are skipped, but the minus is no digit, so reading stops in front of it after two
// characters.
TEST(NumberText, KnowsNoSignOfUnsignedIntegers)
{
    auto const parser = [](auto const* at, auto** end) { return qel::CPPUTILUnsignedIntFromString<unsigned int>(at, -1, end, 10); };
    EXPECT_EQ(parse<unsigned int>("  -42", parser), (Parsed<unsigned int>{0, 2}));
    EXPECT_EQ(parse<unsigned int>("4294967295", parser), (Parsed<unsigned int>{UINT_MAX, 10}));
}

// An "e" alone is given back, so "1em" takes one character, but once a sign or digit follows it
// the exponent is taken, even without a number before it.
TEST(NumberText, ParsesFloatingPoint)
{
    struct {
        char const* text;
        Parsed<double> parsed;
    } const cases[] = {
        {"1e1", {10, 3}},
        {"1e-1", {0.1, 4}},
        {"2.5E2", {250, 5}},
        {".5", {0.5, 2}},
        {"5.", {5, 2}},
        {"1e", {1, 1}},
        {"1e+", {1, 3}},
        {"1em", {1, 1}},
        {"e5", {0, 2}},
        {"inf", {0, 0}},
        {"1e2000000000", {HUGE_VAL, 12}}, // at once, not after two billion steps
        {"0e-99999999999999", {0, 17}},
    };
    for (auto const& c : cases)
        EXPECT_EQ(parseDouble(c.text), c.parsed) << c.text;
    // The table could not tell this from plain zero.
    EXPECT_TRUE(std::signbit(parseDouble("-").value));
}

// So many digits overflow an integer that collects them, and their weights fall below the range of
// a float. The digits must still add up to the right value.
TEST(NumberText, KeepsLongFractions)
{
    std::string const third = "0." + std::string(120, '3');
    EXPECT_NEAR(parseDouble(third).value, 1 / 3.0, 1e-15);
    EXPECT_FLOAT_EQ(qel::CPPUTILFloatFromString<float>(third.c_str(), -1, nullptr), 1 / 3.0f);
    std::string const longer = "1." + std::string(2000, '9');
    EXPECT_NEAR(qel::CPPUTILFloatFromString<double>(longer.c_str(), 2002, nullptr), 2, 1e-15);
}

TEST(NumberText, StaysNearStrtod)
{
    std::mt19937_64 random(1);
    for (int i = 0; i < 20000; ++i) {
        double const value = std::ldexp(static_cast<double>(random()), static_cast<int>(random() % 400) - 264);
        char text[64];
        std::snprintf(text, sizeof text, "%.*g", static_cast<int>(random() % 17) + 1, value);
        double const exact = std::strtod(text, nullptr);
        // The parser may be off by a few units in the last place, hence a tolerance relative to
        // the value.
        EXPECT_NEAR(parseDouble(text).value, exact, 32 * DBL_EPSILON * std::fabs(exact)) << text;
    }
}

// A single "t" or "f" is enough, so "tru" counts as "t" with one character taken. The whole word
// is taken when it is there in full.
TEST(NumberText, ParsesTruthValues)
{
    struct {
        char const* text;
        Parsed<bool> parsed;
    } const cases[] = {
        {"TRUE", {true, 4}},
        {"True", {true, 4}},
        {"truex", {true, 4}},
        {"tru", {true, 1}},
        {"false", {false, 5}},
        {"  false", {false, 3}}, // the six characters end before the word does
        {"1", {true, 1}},
        {"0", {false, 1}},
        {"yes", {false, 0}},
        {"      ", {false, -1}},
    };
    for (auto const& c : cases) {
        auto const parser = [](auto const* at, auto** end) { return qel::CPPUTILBooleanFromString(at, -1, end); };
        EXPECT_EQ(parse<bool>(c.text, parser), c.parsed) << c.text;
    }
    // Nothing behind a zero counts.
    char const cut[] = "t\0rue";
    char const* end = nullptr;
    EXPECT_TRUE(qel::CPPUTILBooleanFromString(cut, -1, &end));
    EXPECT_EQ(end, cut + 1);
}

// Filled-in zeros are grouped like other digits. The octal prefix is itself a zero that counts
// towards the minimum: 8 is "010", with four digits "0010", and 0 gets no second zero.
TEST(NumberText, WritesIntegers)
{
    EXPECT_EQ(written(1234567, 0, 10, false, true), "1,234,567");
    EXPECT_EQ(written(5, 5, 10, false, true), "00,005");
    EXPECT_EQ(written(255, 0, 16, true, true), "0xFF"); // no grouping outside radix 10
    EXPECT_EQ(written(-31, 0, 16, true, false), "-0x1F");
    EXPECT_EQ(written(8, 0, 8, true, false), "010");
    EXPECT_EQ(written(8, 4, 8, true, false), "0010");
    EXPECT_EQ(written(0, 0, 8, true, false), "0");
    // The magnitude, 2 to the 63rd, doesn't fit a signed 64-bit integer.
    EXPECT_EQ(written(LLONG_MIN, 0, 2, false, false), "-1" + std::string(63, '0'));
    EXPECT_EQ(written(5, 0, 1, false, false), "null");
    // The size includes the terminating zero, so four leave room for the first three digits.
    EXPECT_EQ(written(123456, 0, 10, false, false, 4), "123");
    EXPECT_EQ(written(123456, 0, 10, false, false, 1), "");
    // A minimum beyond the working area is cut, with the signs in place.
    EXPECT_EQ(written(-7, 1000, 16, true, false), "-0x" + std::string(124, '0') + "7");
    EXPECT_EQ(written(-7, 1000, 10, false, true).front(), '-');
    EXPECT_EQ(written(-7, 1000, 10, false, true).back(), '7');
}

TEST(NumberText, ShowsFixedPointAsPrintfDoes)
{
    std::mt19937_64 random(2);
    for (int i = 0; i < 100000; ++i) {
        // Of any size, and of few digits, so that halves are among them.
        auto const digits = static_cast<double>(static_cast<long long>(random()) >> random() % 64);
        // One value in four gets a wide range of exponents. They stay below 2 to the 562nd, about
        // 170 digits, which fits the text below.
        double const value = std::ldexp(digits, i % 4 == 0 ? static_cast<int>(random() % 1200) - 700 : -static_cast<int>(random() % 60));
        // From -1 to 10; a negative number stands for six decimals, printf's default.
        int const decimals = static_cast<int>(random() % 12) - 1;
        char text[512];
        std::snprintf(text, sizeof text, "%.*f", decimals < 0 ? 6 : decimals, value);
        std::string expected = text;
        // The class drops trailing zeros and a bare point where printf keeps them, so they are
        // taken off here: 2.500 becomes 2.5 and 3.000 becomes 3.
        if (expected.find('.') != std::string::npos) {
            expected.erase(expected.find_last_not_of('0') + 1);
            if (expected.back() == '.')
                expected.pop_back();
        }
        EXPECT_EQ(qel::FixedPointText(value, decimals).text(), expected);
    }
    EXPECT_STREQ(qel::FixedPointText(-0.0000001).text(), "-0");
    EXPECT_STREQ(qel::FixedPointText(-HUGE_VAL).text(), "-inf");
    // The minus and 309 digits. The 5000 decimals asked for add nothing, as they would be zeros.
    EXPECT_EQ(qel::FixedPointText(-DBL_MAX, 5000).length(), 310);
    // "-0." and the 1074 decimals that this value has when written exactly.
    EXPECT_EQ(qel::FixedPointText(-DBL_TRUE_MIN, 5000).length(), 1077);
}
