#include "rq_core/util/LengthRect.h"

#include "util/Texts.h"

#include <gtest/gtest.h>

using namespace qel;

namespace {

constexpr UQLinearUnitstag PT = UQLINEARUNITS_PT;
constexpr UQLinearUnitstag IN = UQLINEARUNITS_IN;
constexpr UQLinearUnitstag CM = UQLINEARUNITS_CM;

}

TEST(Length, ConvertsByTwips)
{
    struct {
        float value;
        UQLinearUnitstag from;
        UQLinearUnitstag to;
        int dpi;
        float result;
    } const cases[] = {
        {1, IN, PT, 96, 72},
        {12, PT, UQLINEARUNITS_PX, 96, 16},
        {12, PT, UQLINEARUNITS_PX, 72, 12},
        {12, PT, UQLINEARUNITS_PX, 0, 0},
        {5, UQLINEARUNITS_EM, PT, 96, 37.5f},
        {1, UQLINEARUNITS_PC, PT, 96, 12},
        {1, CM, UQLINEARUNITS_MM, 96, 10},
        {1, IN, CM, 96, 2.5399961f}, // a centimetre is 566.93 twips, a little more than it should be
        {3, UQLINEARUNITS_EX, PT, 96, 0},
        {3, UQLINEARUNITS_EX, UQLINEARUNITS_EX, 96, 3},
    };
    for (auto const& c : cases)
        EXPECT_EQ(Length(c.value, c.from).getValueAsUnits(c.to, c.dpi), c.result) << c.value << " of " << c.from << " to " << c.to;

    Length length(1, IN);
    EXPECT_EQ(textOf(length.toString()), "1in");
    length.convert(PT, 96);
    EXPECT_EQ(textOf(length.toString()), "72pt");
}

TEST(Length, ReadsAndWritesText)
{
    struct {
        char const* text;
        float value;
        int unit;
        char const* written;
    } const cases[] = {
        {"12pt", 12, PT, "12pt"},
        {" 7.5in", 7.5f, IN, "7.5in"},
        {"1em", 1, UQLINEARUNITS_EM, "1em"}, // no exponent
        {"1e1cm", 10, CM, "10cm"},
        {"12 pt", 12, 0, "12unknown"},
        {"12PT", 12, 0, "12unknown"},
        {"12pt;", 12, 0, "12unknown"},
        {"pt", 0, PT, "0pt"},
        {"1e39pt", 0, PT, "0pt"},
        {"", 0, 0, "0unknown"},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.text);
        Length const length{String(c.text)};
        EXPECT_EQ(length.value(), c.value);
        EXPECT_EQ(length.unit(), c.unit);
        EXPECT_EQ(textOf(length.toString()), c.written);
    }
    EXPECT_EQ(textOf(Length(0.1f, CM).toString()), "0.1cm");
    EXPECT_EQ(textOf(Length(1 / 3.0f, PT).toString()), "0.333333pt");
}

TEST(Length, KeepsItsTextUntilItChanges)
{
    Length length(1, PT);
    String const& text = length.toString();
    EXPECT_EQ(&length.toString(), &text);
    EXPECT_EQ(length.hashCode(), String("1pt").hashCode());
    length.setValue(2);
    EXPECT_EQ(textOf(length.toString()), "2pt");
    length.setValue(Length(3, CM));
    EXPECT_EQ(textOf(length.toString()), "3cm");
}

TEST(Length, ComparesAcrossUnitsButEqualsOnlyItsOwn)
{
    EXPECT_EQ(Length(1, IN).compareTo(Length(72, PT)), 0);
    EXPECT_FALSE(Length(1, IN).equals(Length(72, PT)));
    EXPECT_EQ(Length(2.54f, CM).compareTo(Length(1, IN)), 1);
    EXPECT_EQ(Length(1, PT).compareTo(Length(2, PT)), -1);
    EXPECT_EQ(Length(-1, PT).compareTo(Length(1, UQLINEARUNITS_VW)), -1); // counts as 0
    Object const& object = Length(1, PT);
    EXPECT_TRUE(Length(1, PT).equals(object));
    EXPECT_FALSE(Length(1, PT).equals(String("1pt")));
}

TEST(LengthRect, WritesTheShortestStyleSheetForm)
{
    struct {
        Length left, top, right, bottom;
        char const* css;
    } const cases[] = {
        {{4, PT}, {1, PT}, {2, PT}, {3, PT}, "1pt 2pt 3pt 4pt"}, {{2, PT}, {1, PT}, {2, PT}, {3, PT}, "1pt 2pt 3pt"},
        {{2, PT}, {1, PT}, {2, PT}, {1, PT}, "1pt 2pt"}, {{1, PT}, {1, PT}, {1, PT}, {1, PT}, "1pt"},
        {{1, IN}, {0, PT}, {72, PT}, {0, PT}, "0pt 72pt 0pt 1in"},
        {{}, {1.5f, CM}, {}, {1.5f, CM}, "1.5cm 0"}, // a side that was never set has no unit
    };
    for (auto const& c : cases) {
        LengthRect const rect(c.left, c.top, c.right, c.bottom);
        EXPECT_EQ(textOf(rect.toCSSString()), c.css);
        EXPECT_EQ(&static_cast<UQCSS::PropertyValue const&>(rect).toCSSString(), &rect.toCSSString());
    }
}

TEST(LengthRect, IsItsFourSides)
{
    LengthRect rect(GDIRECTtag{1, 2, 3, 4}, PT);
    EXPECT_EQ(textOf(rect.toString()), "[left=1pt;top=2pt;right=3pt;bottom=4pt]");
    rect.set(rect.right(), rect.top(), rect.left(), rect.bottom());
    EXPECT_TRUE(rect.equals(LengthRect(3, 2, 1, 4, PT)));
    rect.left().setValue(1, CM);
    EXPECT_FALSE(rect.equals(LengthRect(1, 2, 1, 4, PT)));

    LengthRect const copy = rect;
    EXPECT_TRUE(copy.equals(static_cast<Object const&>(rect)));
    EXPECT_EQ(copy.hashCode(), rect.hashCode());
    EXPECT_FALSE(copy.isNull());

    rect.set(-0.0f);
    EXPECT_TRUE(rect.isNull());
    EXPECT_EQ(rect.left().unit(), CM);
    EXPECT_EQ(rect.top().unit(), PT);
    rect.set(5, IN);
    EXPECT_EQ(textOf(rect.toCSSString()), "5in");
    rect = copy;
    EXPECT_TRUE(rect.equals(copy));
}
