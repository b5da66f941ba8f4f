/*
 * Checks how CompoundString joins segments to a text, finds them and changes them. Text, hash code
 * and equality all have to follow the current segments, however they came about.
 */
#include "rq_core/util/CompoundString.h"

#include "util/Texts.h"
#include "util/Throws.h"

using qel::CompoundString;
using qel::String;
using qel::WString;

namespace {

// Equal objects must agree in hash code and text too, so all three are compared.
void expectSame(CompoundString const& a, CompoundString const& b)
{
    EXPECT_TRUE(a.equals(b));
    EXPECT_EQ(a.hashCode(), b.hashCode());
    EXPECT_EQ(textOf(a.toString()), textOf(b.toString()));
}

}

TEST(CompoundString, JoinsItsSegments)
{
    CompoundString name('.');
    EXPECT_STREQ(name.toString().value(), "");
    name.addSegment("");
    name.addSegment("caf\xE9");
    name.addSegment(units(u"b"));
    name.addSegment(String(""));
    EXPECT_STREQ(name.toString().value(), "caf\xE9/b/"); // nothing stands before the first separator
    EXPECT_EQ(name.indexOf("caf\xE9"), 1);
    EXPECT_EQ(name.indexOf(units(u"b")), 2);
    EXPECT_EQ(name.indexOf(WString("b")), 2);
    // The first and last segments are both empty; the first match wins.
    EXPECT_EQ(name.indexOf(units(u"")), 0);
    // A segment has to match as a whole, so the beginning of one isn't found, and neither is null.
    EXPECT_EQ(name.indexOf("caf"), -1);
    EXPECT_EQ(name.indexOf(static_cast<char const*>(nullptr)), -1);
    EXPECT_EQ(name.indexOf(static_cast<unsigned short const*>(nullptr)), -1);
    // The same text in another type of object isn't equal.
    qel::Object const& text = WString("caf\xE9/b/");
    EXPECT_FALSE(name.equals(text));
}

TEST(CompoundString, IsWhatItsSegmentsSay)
{
    CompoundString added('/');
    added.addSegment("a");
    added.addSegment("b");
    CompoundString changed('/');
    changed.addSegment("a");
    changed.addSegment("x");
    // Reads the hash code before the change, so a stored one that setSegment() failed to renew
    // would be noticed.
    EXPECT_NE(changed.hashCode(), added.hashCode());
    changed.setSegment(1, "b");
    expectSame(changed, added);

    expectException(137, "ArrayList.get(): invalid parameter", [&] { changed.setSegment(-1, "x"); });
    expectSame(changed, added);
    // Places 2 and 3 are filled with empty segments, which puts three separators before the "e".
    changed.setSegment(4, "e");
    EXPECT_STREQ(changed.toString().value(), "a/b///e");
    EXPECT_EQ(changed.indexOf(""), 2);
}
