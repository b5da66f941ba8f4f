/*
 * Checks the texts for enumeration values, points and rectangles, from tostring() and from
 * appending to a String. An enumeration without texts gives its own name for whatever value it
 * holds, while one with texts gives "unknown" for a value it doesn't list.
 */
#include "rq_core/util/EnumText.h"

#include "util/Texts.h"

#include <climits>
#include <gtest/gtest.h>

using namespace qel;

namespace {

template<typename Value>
std::string appended(char const* before, Value const& value)
{
    String text(before);
    // The operator has to return the very String it was given, or chained calls would write
    // elsewhere.
    EXPECT_EQ(&(text << value), &text);
    return textOf(text);
}

}

TEST(EnumText, GivesEveryValueAText)
{
    EXPECT_EQ(appended("12", UQLINEARUNITS_PT), "12pt");
    EXPECT_STREQ(tostring(UQCOMPONENTPORT_SERVICE_CALLER), "service-caller");
    EXPECT_STREQ(tostring(UQPROTOCOL_CHUNKERSO), "chunkerso");
    EXPECT_STREQ(tostring(UQOPTIONTYPE_POINTER_LIST), "pointer-list");
    EXPECT_STREQ(tostring(UQCONTEXT_EMBEDDING), "embedding");

    for (int unlisted : {-1, 0, 13, 27, 1007, INT_MIN}) {
        SCOPED_TRACE(unlisted);
        EXPECT_STREQ(tostring(static_cast<UQComponentPorttag>(unlisted)), "unknown");
        EXPECT_STREQ(tostring(static_cast<UQProtocoltag>(unlisted)), "unknown");
        EXPECT_STREQ(tostring(static_cast<UQOptionTypetag>(unlisted)), "unknown");
        EXPECT_STREQ(tostring(static_cast<UQContextTag>(unlisted)), "unknown");
    }
}

TEST(EnumText, PrintsTheNameOfAnEnumerationWithoutTexts)
{
    EXPECT_EQ(appended("style=", UQPENSTYLE_NONE), "style=UQPenStyle");
    EXPECT_STREQ(tostring(static_cast<UQPenStyletag>(99)), "UQPenStyle");
    EXPECT_STREQ(tostring(UQ3DPlanetag()), "UQ3DPlane");
}

TEST(EnumText, ReadsUnitNamesBack)
{
    int units = 0;
    for (int value = 0; value < 30; ++value) {
        auto const unit = static_cast<UQLinearUnitstag>(value);
        // Values without a name must come back as UQLINEARUNITS_NONE, as "unknown" is no unit.
        EXPECT_EQ(toUQLinearUnits(tostring(unit)), std::string("unknown") == tostring(unit) ? UQLINEARUNITS_NONE : unit);
        units += toUQLinearUnits(tostring(unit)) != UQLINEARUNITS_NONE;
    }
    // Without this count the loop would also pass if no value had a name.
    EXPECT_EQ(units, 14);
    for (char const* text : {"PT", " pt", "pt ", "12pt", "p", "", static_cast<char const*>(nullptr)})
        EXPECT_EQ(toUQLinearUnits(text), UQLINEARUNITS_NONE) << (text ? text : "null");
}

TEST(EnumText, SetsRectanglesInColumns)
{
    EXPECT_EQ(appended("x", GDIPOINTtag{3, -4}), "x(3,-4) ");

    struct {
        char const* before;
        // The four numbers are left, top, right and bottom. Halves are cut toward 0: (-3 + 0) / 2
        // gives -1. A field starts at its column or, once that is passed, after one space: behind
        // ten characters r=110 stands at 15, and b=70 is back at its usual 29.
        GDIRECTtag rect;
        char const* text;
    } const cases[] = {
        {"", {10, 20, 110, 70}, "l=10     r=110    | t=20     b=70     | w=100    h=50     | hc=60    vc=45"},
        {"", {-3, 0, 0, 1}, "l=-3     r=0      | t=0      b=1      | w=3      h=1      | hc=-1    vc=0"},
        // The columns count from the beginning of the whole text.
        {"0123456789", {10, 20, 110, 70}, "0123456789l=10 r=110 | t=20  b=70     | w=100    h=50     | hc=60    vc=45"},
        // Sums wrap around.
        {"", {INT_MIN, 0, INT_MAX, INT_MAX}, "l=-2147483648 r=2147483647 | t=0 b=2147483647 | w=-1 h=2147483647 | hc=0 vc=1073741823"},
    };
    for (auto const& c : cases)
        EXPECT_EQ(appended(c.before, c.rect), c.text);
}
