/*
 * Checks functions that work in place on zero-terminated UTF-16 text: comparing, joining,
 * replacing and converting to and from bytes. The texts live in a helper that allocates exactly
 * the room a test grants, so a write too far leaves the vector's elements. Sizes are given in
 * units and include the terminator. A few checks on literals are made at compile time.
 */
#include "rq_core/util/utf16_text.h"

#include "rq_core/util/Utf16Literal.h"
#include "util/Texts.h"

#include <gtest/gtest.h>

#include <vector>

namespace {

/// A buffer that ends with its text and `room` units more, so that the sanitiser sees every write behind it.
class Text {
public:
    explicit Text(std::u16string const& text, std::size_t room = 0)
        : m_units(text.begin(), text.end())
    {
        // The new units are zeros: the first is the terminator, the others are the room.
        m_units.resize(text.size() + 1 + room);
    }

    unsigned short* units() { return m_units.data(); }
    std::u16string value() const { return {m_units.begin(), std::find(m_units.begin(), m_units.end(), 0)}; }

private:
    std::vector<unsigned short> m_units;
};

constexpr char ASCII[] = "abc";
constexpr char LATIN1[] = "\xE9";
// Tells whether the literal can be built in a constant expression, so a refusal becomes false
// instead of an error. The reference parameter needs objects with static storage, hence the named
// arrays.
template<auto const& TEXT>
concept Literal = requires { typename std::bool_constant<(qel::Utf16Literal(TEXT), true)>; };
static_assert(Literal<ASCII> && !Literal<LATIN1>);
static_assert(*qel::utf16<u"\u20AC"> == 0x20AC);

}

TEST(Utf16Text, IsCompared)
{
    // Results are exactly -1, 0 or 1, and swapping the operands must flip the sign. Ignoring case
    // compares upper-case forms: "b" (0x62) is above "[" (0x5B), but "B" (0x42) is below it.
    struct {
        char16_t const* a;
        char16_t const* b;
        int result;
        int resultIgnoringCase;
    } const cases[] = {
        {u"", u"", 0, 0}, {u"ab", u"abc", -1, -1}, {u"abc", u"ABC", 1, 0},
        {u"b", u"[", 1, -1},              // "[" stands between the upper- and the lower-case letters
        {u"\u00E4", u"\u00C4", 1, 1},     // only ASCII is folded
        {u"\uFFFF", u"\U0001F600", 1, 1}, // by units, not by characters
    };
    for (auto const& c : cases) {
        Text a(c.a);
        Text b(c.b);
        EXPECT_EQ(SPStringCompare(a.units(), b.units()), c.result);
        EXPECT_EQ(SPStringCompare(b.units(), a.units()), -c.result);
        EXPECT_EQ(SPStringCompareIgnoreCase(a.units(), b.units()), c.resultIgnoringCase);
        EXPECT_EQ(SPStringCompareIgnoreCase(b.units(), a.units()), -c.resultIgnoringCase);
    }
}

TEST(Utf16Text, IsJoinedWithinItsBuffer)
{
    // A size of 4 leaves three units for text, so "xy" and "abc" give "xya". A text that is too
    // long already is shortened, and a size of 0 touches nothing. If the second half of a pair
    // doesn't fit, a first half that already ended the text goes too; before "y" it stays.
    struct {
        char16_t const* text;
        char16_t const* more;
        unsigned int size;
        char16_t const* result;
    } const cases[] = {
        {u"xy", u"abc", 4, u"xya"}, {u"xy", u"abc", 6, u"xyabc"}, {u"xyz", u"abc", 3, u"xy"}, // already too long
        {u"xyz", u"abc", 1, u""}, {u"xyz", u"abc", 0, u"xyz"},
        // A surrogate pair is kept whole or left out.
        {u"xy", u"\U0001F600!", 4, u"xy"}, {u"xy", u"\U0001F600!", 5, u"xy\U0001F600"}, {u"x\U0001F600", u"", 3, u"x"},
        {u"\U0001F600", u"", 2, u""}, {u"x\xD83D", u"\xDE00", 3, u"x"}, {u"x\xD83D", u"y", 3, u"x\xD83D"}, // no pair
    };
    for (auto const& c : cases) {
        Text text(c.text, 3);
        SPStringConcatFixedLen(text.units(), units(c.more), c.size);
        EXPECT_EQ(text.value(), c.result);
    }
    Text text(u"xy", 3);
    EXPECT_EQ(SPStringConcat(text.units(), units(u"abc")), text.units());
    EXPECT_EQ(text.value(), u"xyabc");
    // Source and target are the same text. Its terminator is overwritten by the first copied unit,
    // so the length has to be known before copying starts. The 13 units are the whole buffer.
    Text twice(u"ab", 10);
    SPStringConcatFixedLen(SPStringConcat(twice.units(), twice.units()), twice.units(), 13);
    EXPECT_EQ(twice.value(), u"abababab");
}

TEST(Utf16Text, IsReplacedInPlace)
{
    // Just the first match is replaced. The result is the text itself, or null if nothing was
    // found, and then the text is unchanged. An empty pattern is never found.
    struct {
        char16_t const* text;
        char16_t const* pattern;
        char16_t const* replacement;
        char16_t const* result;
    } const cases[] = {
        {u"abc", u"b", u"xyz", u"axyzc"},
        {u"lib*.so", u"*", u"os*", u"libos*.so"},
        {u"aabaab", u"aab", u"", u"aab"},
        {u"aaab", u"aab", u"c", u"ac"}, // a match may begin within a failed one
        {u"abc", u"q", u"xyz", nullptr},
        {u"abc", u"", u"xyz", nullptr},
        {u"", u"", u"xyz", nullptr},
    };
    for (auto const& c : cases) {
        // Two units are what the longest growth needs: "b" becomes "xyz".
        Text text(c.text, 2);
        unsigned short* const result = SPSubstringReplace(text.units(), units(c.pattern), units(c.replacement));
        EXPECT_EQ(result, c.result ? text.units() : nullptr);
        EXPECT_EQ(text.value(), c.result ? c.result : c.text);
    }
}

TEST(Utf16Text, BecomesBytesAndComesBack)
{
    Text text(u"a\u00E4\u012F", 0);
    auto* const bytes = reinterpret_cast<char*>(text.units());
    // Byte i lies at or before unit i, so going forward never overwrites a unit not yet read. Here
    // U+012F keeps its low byte, 0x2F, and doesn't become "?".
    EXPECT_STREQ(SPStringToBytes(bytes, text.units()), "a\xE4\x2F"); // in its own buffer
    Text wide(u"", 3);
    EXPECT_EQ(SPBytesToString(wide.units(), "a\xE4/"), wide.units());
    EXPECT_EQ(wide.value(), u"a\u00E4/");
}
