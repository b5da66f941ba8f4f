/*
 * Checks the number classes: reading from 8-bit and 16-bit text, writing, conversion to other
 * types, equality, hashes and limits. Text enters through constructors or the static fromString(),
 * and values come back through the typed getters. Integers wrap around when a type is too narrow,
 * while floating-point values are clamped to the target's range.
 */
#include "rq_core/util/Number.h"

#include "rq_core/util/Character.h"
#include "util/Texts.h"

#include <gtest/gtest.h>

#include <cfloat>
#include <climits>
#include <cmath>

using namespace qel;

// Reading stops at the first character that doesn't fit and keeps what came before. A radix above
// 36 gives 0.
TEST(Number, IsReadFromText)
{
    EXPECT_EQ(Long("12abc").longValue(), 12);
    EXPECT_EQ(Long(String("ff"), 16).longValue(), 255);
    EXPECT_EQ(Long(WString("-5"), 10).longValue(), -5);
    EXPECT_EQ(Long(String(), 10).longValue(), 0);
    EXPECT_EQ(Long("5", 37).longValue(), 0);
    EXPECT_EQ(Dword("-5", 10).dwordValue(), 0u); // knows no sign
    // 300 wraps to 300 - 256 = 44.
    EXPECT_EQ(Byte(units(u"300"), 10).byteValue(), 44);
    EXPECT_EQ(Float("1.5e1").floatValue(), 15.0f);
    EXPECT_EQ(Double(WString("-0.25x")).doubleValue(), -0.25);

    // No text, as getenv() gives it, is like an empty one.
    char const* const none = nullptr;
    EXPECT_EQ(Long(none, 10).longValue(), 0);
    EXPECT_EQ(Double(none).doubleValue(), 0);
    EXPECT_EQ(Word::fromString("12"), 12);
    char const* const text = "70000,";
    char const* end = nullptr;
    // The -1 stands for text up to its terminating zero. 70000 - 65536 leaves 4464, and the end
    // points to the comma.
    EXPECT_EQ(Short::fromString(text, -1, &end, 10), 4464);
    EXPECT_EQ(end, text + 5);
}

TEST(Number, IsWrittenAsText)
{
    EXPECT_EQ(textOf(Byte(200).toString()), "200");
    EXPECT_EQ(textOf(Short(-5).toString()), "-5");
    EXPECT_EQ(textOf(Dword(UINT_MAX).toString()), "4294967295");
    EXPECT_EQ(textOf(Float(2.5f).toString()), "2.5");
    EXPECT_EQ(textOf(Double(100).toString()), "100");
    // Rounding to zero keeps the sign.
    EXPECT_EQ(textOf(Double(-0.0000001).toString()), "-0");

    unsigned short buffer[8];
    // Four digits are the minimum, not counting the "0x"; the returned end lies behind the six
    // characters.
    unsigned short const* const end = Word::toString(255, buffer, 8, 4, 16, true);
    EXPECT_EQ(end, buffer + 6);
    EXPECT_TRUE(WString(buffer).equals("0x00FF"));
}

TEST(Number, GivesItsValueAsEveryType)
{
    Short const minusOne(-1);
    EXPECT_EQ(minusOne.wordValue(), 65535);
    EXPECT_EQ(minusOne.dwordValue(), UINT_MAX);
    EXPECT_EQ(minusOne.longLongValue(), -1);
    EXPECT_EQ(Byte(200).shortValue(), 200);
    EXPECT_EQ(Double(-2.7).longValue(), -2);
    // What doesn't fit gives the nearest value that does.
    EXPECT_EQ(Double(-2.7).byteValue(), 0);
    EXPECT_EQ(Double(1e300).shortValue(), SHRT_MAX);
    EXPECT_EQ(Float(HUGE_VALF).longValue(), INT_MAX);
    EXPECT_EQ(Float(-HUGE_VALF).longLongValue(), LLONG_MIN);
    // 2 to the 31st is one more than INT_MAX, but fits the unsigned type below.
    EXPECT_EQ(Float(0x1p31f).longValue(), INT_MAX);
    EXPECT_EQ(Float(0x1p31f).dwordValue(), 0x80000000);
    EXPECT_EQ(Double(NAN).longValue(), 0);
}

TEST(Number, EqualsOnlyItsOwnType)
{
    EXPECT_TRUE(Long(5).equals(Long(5)));
    EXPECT_FALSE(Long(5).equals(Long(6)));
    EXPECT_FALSE(Long(5).equals(Short(5)));
    EXPECT_FALSE(Word(u'5').equals(Character(u'5')));
    EXPECT_TRUE(Double(0.0).equals(Double(-0.0)));
    Double const nan(NAN);
    // An object equals itself even when its value is NaN; another NaN differs.
    EXPECT_TRUE(nan.equals(nan));
    EXPECT_FALSE(nan.equals(Double(NAN)));
}

TEST(Number, Hashes)
{
    EXPECT_EQ(Short(-1).hashCode(), -1);
    EXPECT_EQ(Dword(UINT_MAX).hashCode(), -1);
    EXPECT_EQ(Float(1.0f).hashCode(), 0x3F800000);
    // The bits are 0x3FF0000000000001; both halves enter the hash.
    EXPECT_EQ(Double(1 + DBL_EPSILON).hashCode(), 0x3FF00001);
}

TEST(Number, KnowsItsLimits)
{
    EXPECT_EQ(Short::MIN_VALUE, -32768);
    EXPECT_EQ(Long::MIN_VALUE, -2147483647);
    EXPECT_EQ(Dword::MAX_VALUE, 4294967295u);
    // The smallest normal positive value, not the most negative one.
    EXPECT_EQ(Float::MIN_VALUE, 1.17549435e-38f);
    EXPECT_EQ(Double::MAX_VALUE, 1.7976931348623157e+308);
    EXPECT_EQ(Long::numberOfTrailingZeros(12), 2);
    EXPECT_EQ(Long::numberOfTrailingZeros(INT_MIN), 31);
    EXPECT_EQ(Long::numberOfTrailingZeros(0), 32);
}
