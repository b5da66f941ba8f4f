/*
 * Checks that Duration writes and reads its text form: absent fields are left out, zeros that were
 * given are written, one sign holds for the whole, and a faulty text throws.
 */
#include "rq_core/util/Duration.h"

#include "util/Texts.h"
#include "util/Throws.h"

using namespace qel;

TEST(Duration, WritesWhatIsPresent)
{
    EXPECT_EQ(textOf(Duration(1, 2, 3, 4, 5, 6).toString()), "P1Y2M3DT4H5M6S");
    EXPECT_EQ(textOf(Duration(-1, 2).toString()), "-P1Y2M");
    EXPECT_EQ(textOf(Duration(1, -2).toString()), "P1Y2M"); // the first argument has the sign
    EXPECT_EQ(textOf(Duration(0, 0, 0, 6.5f).toString()), "P0DT0H0M6.5S");
    EXPECT_EQ(textOf(Duration(1, 2, 3, 4, 5, 6.5).toString()), "P1Y2M3DT4H5M6.5S");
    EXPECT_EQ(textOf(Duration(-2, 0, 0, 10).toString()), "-P2DT0H0M10S");
    // 2147483648 doesn't fit into an int, so the size stops at the largest.
    EXPECT_EQ(textOf(Duration(INT_MIN, 0).toString()), "-P2147483647Y0M");
}

TEST(Duration, ReadsTexts)
{
    struct {
        // A fraction counts only in the seconds, so P1.9Y is one year. With no field at all, 0Y is
        // written.
        char16_t const* text;
        char const* written;
    } const cases[] = {
        {u"P1Y2M3DT4H5M6.25S", "P1Y2M3DT4H5M6.25S"},
        {u"PT36H", "PT36H"},
        {u"-P1M", "-P1M"},
        {u"PT1M", "PT1M"},
        {u"P1.9Y", "P1Y"},
        {u"P1YT", "P1Y"},
        {u"P", "P0Y"},
        {u"-P", "-P0Y"},
        {u"", "P0Y"},
        {u"P2147483647D", "P2147483647D"},
        {u"PT3000000000S", "PT3000000000S"},
    };
    // Starts with six nines, so a field that parsing doesn't clear would show up in the text.
    Duration duration(9, 9, 9, 9, 9, 9);
    for (auto const& c : cases) {
        duration.parseDurationString(units(c.text));
        EXPECT_EQ(textOf(duration.toString()), c.written);
    }
    duration.parseDurationString(nullptr);
    EXPECT_EQ(duration.m_sign, 0);
    EXPECT_EQ(textOf(duration.toString()), "P0Y");
    EXPECT_EQ(textOf(Duration("-P1M").toString()), "-P1M");
}

TEST(Duration, RefusesWhatIsNone)
{
    for (char16_t const* text : {u"P1D2M", u"PT5S5H", u"P5H", u"1Y", u"P1", u"p1y", u"P1Y1Y", u"P1T2H", u"PTT1S", u"P-1Y", u"PY", u"P1W",
             u"P2147483648Y", u"PT1e39S", u"-"}) {
        SCOPED_TRACE(textOf(WString(units(text)).toString()));
        expectException(15, "Invalid duration string", [&] { Duration duration(units(text)); });
    }
    Duration duration(0, 0);
    // The fields before the fault are kept: 3 and 4 are stored before X is met.
    expectException(15, "Invalid duration string", [&] { duration.parseDurationString(units(u"P3Y4M5X")); });
    EXPECT_EQ(textOf(duration.toString()), "P3Y4M");
}

TEST(Duration, EqualsByValue)
{
    Duration const month(0, 1);
    EXPECT_TRUE(month.equals(Duration(0, 1, 0, 0, 0, 0)));
    EXPECT_FALSE(month.equals(Duration(-1, 1)));
    EXPECT_FALSE(month.equals(Duration(0, 1, 0, 0, 0, 0.5f)));
    EXPECT_FALSE(month.equals(String("P1M")));
    // What a cleared field still holds doesn't count.
    Duration cleared(5, 1);
    cleared.m_years.clear();
    EXPECT_TRUE(cleared.equals(month));
    EXPECT_TRUE(month.equals(cleared));
    EXPECT_EQ(cleared.hashCode(), month.hashCode());
    // Sign and fields are joined by OR. Each value here has a bit of its own, so a missing one
    // would show.
    EXPECT_EQ(Duration(4, 8, 16, 32, 64, 128.5f).hashCode(), 1 | 4 | 8 | 16 | 32 | 64 | 128);
    // The seconds are limited first: 2147483520 is the largest float below 2^31.
    EXPECT_EQ(Duration(0, 0, 0, 1e30f).hashCode(), 2147483520 | 1);
}
