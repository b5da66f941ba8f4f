/*
 * Checks the wide string where it meets byte text: construction, comparison, search, appending and
 * number parsing. Bytes are widened one by one to the unit of the same value, with no decoding,
 * and case is folded for ASCII alone. Bad offsets, counts and null pointers are treated
 * differently from method to method: construction and setValue yield an empty text, searches and
 * comparisons report no match, while append throws. The tests pin these differences down.
 */
#include "rq_core/util/WString.h"

#include "util/Texts.h"
#include "util/Throws.h"

using qel::String;
using qel::WString;

// A single character has to go through valueOf; were it accepted here, it could be taken for a
// number by conversion.
static_assert(!std::is_constructible_v<WString, char>);

TEST(WString, WidensAndNarrowsBytes)
{
    // The byte has to be widened as unsigned: with its sign extended, 0xE9 would become 0xFFE9.
    WString const text("caf\xE9");
    EXPECT_EQ(textOf(text), u"caf\u00E9");
    EXPECT_EQ(textOf(text.toString()), "caf\xE9");
    EXPECT_EQ(textOf(WString(units(u"\u012E\u012F\u010A\u0100")).toString()), "????"); // not "./", a line end and a zero
    EXPECT_EQ(textOf(WString::valueOf('\xE9')), u"\u00E9");
    // The type of the argument decides: an unsigned short is a unit, 65 being "A", while an int is
    // written in decimal as "65".
    EXPECT_EQ(textOf(WString::valueOf(static_cast<unsigned short>(65))), u"A");
    EXPECT_EQ(textOf(WString::valueOf(u'\u20AC').append(u'x')), u"\u20ACx");
    EXPECT_EQ(textOf(WString::valueOf(65)), u"65");

    // The nines show that the terminator is really written. A count of -1 takes the whole source,
    // and a null source leaves just a terminator.
    unsigned short buffer[4] = {9, 9, 9, 9};
    EXPECT_EQ(WString::copyString(buffer, "\xE9x", -1), buffer);
    EXPECT_EQ(buffer[0], 0xE9);
    EXPECT_EQ(buffer[2], 0);
    EXPECT_EQ(WString::copyString(buffer, nullptr, -1)[0], 0);
}

TEST(WString, TakesPartsOfByteText)
{
    WString text;
    text.setValue("abc", 1, -1); // a count of -1 empties here
    EXPECT_EQ(textOf(text), u"");
    text.setValue("abc", 1, 2);
    EXPECT_EQ(textOf(text), u"bc");
    // An offset at the end or behind it gives an empty text, as does a negative one; a count that
    // is too large is cut to what remains.
    EXPECT_EQ(textOf(WString("abc", 3)), u"");
    EXPECT_EQ(textOf(WString("abc", 4)), u"");
    EXPECT_EQ(textOf(WString(String("hello"), 1, 100)), u"ello");
    EXPECT_EQ(textOf(WString(String("hello"), -1, 2)), u"");
}

TEST(WString, ComparesWithBytes)
{
    WString const hello("Hello");
    EXPECT_TRUE(hello.equals("Hello") && hello.equals(String("Hello")) && !hello.equals("hello") && !hello.equals("Hell"));
    EXPECT_TRUE(hello.equalsIgnoreCase("hELLO") && !hello.equalsIgnoreCase("hELL"));
    EXPECT_FALSE(WString("\xE9").equalsIgnoreCase("\xC9")); // only ASCII is folded
    EXPECT_TRUE(hello.startsWith("He") && hello.startsWith("") && !hello.startsWith("he") && !hello.startsWith("Hello!"));
    EXPECT_TRUE(hello.startsWithIgnoreCase("he") && hello.startsWithIgnoreCase(String("HELLO")));
    EXPECT_TRUE(hello.endsWith("lo") && hello.endsWith("") && !hello.endsWith("Hello!"));
    char const* const null = nullptr;
    // Null equals no text, not even an empty one.
    EXPECT_FALSE(hello.equals(null) || hello.startsWith(null) || hello.endsWith(null) || WString().equals(null));
    // Bytes count as unsigned, so 0xE9 is greater than "A". The result is the difference of the
    // first units that differ; below, the terminator meets "c", which gives 0 - 'c'.
    EXPECT_GT(WString::swstrcmp("\xE9", units(u"A")), 0);
    EXPECT_EQ(WString::swstrcmp("ab", units(u"ab")), 0);
    EXPECT_EQ(WString::swstrcmp("ab", units(u"abc")), -'c');
}

TEST(WString, ComparesWithItsKind)
{
    WString const text(units(u"Gr\u00F6\u00DFe"));
    EXPECT_TRUE(text.equals(units(u"Gr\u00F6\u00DFe")));
    EXPECT_TRUE(text.equalsIgnoreCase(WString(units(u"GR\u00F6\u00DFE"))) && !text.equalsIgnoreCase(WString("Gr")));
    EXPECT_TRUE(text.startsWith(WString("Gr")) && !text.startsWith(WString("gr")) && text.startsWithIgnoreCase(WString("gr")));
    EXPECT_TRUE(text.endsWith(WString(units(u"\u00DFe"))) && !text.endsWith(WString("e ")));
    EXPECT_EQ(text.indexOf(WString(units(u"\u00DF"))), 3);
    // The "e" is at index 4, so a search from 5, the end of the text, finds nothing.
    EXPECT_EQ(text.indexOf(String("e"), 5), -1);
}

TEST(WString, FindsBytes)
{
    // An empty pattern is found where the search starts, but not at the very end: from 1 gives 1,
    // from 5 gives -1.
    struct {
        char const* text;
        int from;
        int index;
    } const cases[] = {{"l", 0, 2}, {"l", 3, 3}, {"lo", 4, -1}, {"", 1, 1}, {"x", -1, -1}, {"", 5, -1}, {"Hello!", 0, -1}};
    for (auto const& c : cases)
        EXPECT_EQ(WString("Hello").indexOf(c.text, c.from), c.index) << c.text << " from " << c.from;
    EXPECT_EQ(WString("Hello").indexOf(static_cast<char const*>(nullptr)), -1);
}

TEST(WString, MatchesWildcards)
{
    // "*" skips to the first unit that equals the one behind it in the pattern. For "abcbd" and
    // "*bd" it stops at index 1, then "c" fails against "d" and the match is given up.
    struct {
        char const* text;
        char const* pattern;
        bool matches;
    } const cases[] = {
        {"abc", "a*c", true}, {"abc", "??c", true}, {"abc", "a*", true}, {"abc", "ab", false}, {"ab", "abc", false}, {"", "*?", true},
        {"", "?", false}, {"abcbd", "*bd", false}, // the first "b" is taken and never reconsidered
    };
    for (auto const& c : cases)
        EXPECT_EQ(WString(c.text).matches(c.pattern), c.matches) << c.text << " " << c.pattern;
}

TEST(WString, RefusesBadBytesWhole)
{
    // The text must still be "x" after the refused calls, which the final comparison shows.
    WString text("x");
    char const* const null = nullptr;
    expectException(261, "WString.append: val may not be null", [&] { text.append(null); });
    expectException(137, "WString.append: offset must be 0 or greater", [&] { text.append("abc", -1); });
    expectException(137, "WString.append: offset must be 0 or greater", [&] { text.append(String("abc"), INT_MIN, 1); });
    expectException(137, "WString.append: length must be 0 or greater", [&] { text.append("abc", 0, -1); });
    expectException(137, "WString.append: offset is out of range", [&] { text.append("abc", 4); });
    expectException(137, "WString.append: offset is out of range", [&] { text.append(String("abc"), 4); });
    // With a count, an offset equal to the length is refused; without one it is accepted and
    // appends nothing, as the calls below do.
    expectException(137, "WString.append: offset is out of range", [&] { text.append(String("abc"), 3, 0); });
    // The literal is split because "b" would otherwise belong to the hexadecimal escape. The last
    // count, 9, is cut to the two bytes that remain.
    text.append("abc", 3)
        .append(String("abc"), 3)
        .append(String())
        .append("\xE9"
                "b",
            0, 1)
        .append(String("abc"), 1, 9);
    EXPECT_EQ(textOf(text), u"x\u00E9bc");
}

TEST(WString, ReadsNumbers)
{
    int end = 0;
    // The end is an index into the whole text, not relative to the start: the number takes 1 to 3,
    // so it is 4. The "D" is not read as an exponent.
    EXPECT_EQ(WString("P1.5D").toDouble(1, &end), 1.5);
    EXPECT_EQ(end, 4);
    EXPECT_EQ(WString("-9000000000").toLongLong(), -9000000000);
}
