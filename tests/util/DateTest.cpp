/*
 * Checks the conversions between a Julian Day, the double that Date is built on, and calendar
 * fields, epoch milliseconds, texts and packed DOS times. -1.0 stands for no date, and its fields
 * read as zeros. Tables give fixed values, and random times are compared with what chrono
 * computes. Days before the reform of October 1582 follow the old calendar, later ones the new.
 */
#include "rq_core/util/Date.h"

#include "util/Texts.h"
#include "util/Throws.h"

#include <chrono>
#include <cmath>
#include <limits>
#include <random>
#include <vector>

using namespace qel;

static_assert(!std::is_constructible_v<Date, std::time_t>); // it would pass for a Julian Day

namespace {

std::vector<int> listOf(_SYSTEMTIME const& f)
{
    return {f.year, f.month, f.day, f.dayOfWeek, f.hour, f.minute, f.second, f.milliseconds};
}

std::vector<int> fieldsOf(double julian)
{
    _SYSTEMTIME fields;
    Date(julian).getGMTTime(fields);
    return listOf(fields);
}

template<typename Text = String, typename... Flags>
Text textFrom(Date const& date, void (Date::*write)(Text&, Flags...) const, Flags... flags)
{
    // The old content must be gone from the result; a writer that appended would fail the
    // comparison.
    Text text("what was there before");
    (date.*write)(text, flags...);
    return text;
}

}

TEST(Date, CountsDaysAsAstronomersDo)
{
    // The first eight rows are from Meeus, "Astronomical Algorithms", chapter 7. Here there is no year 0: -1000 in the book is 1001 BC.
    struct {
        int year, month, day, hour, minute;
        // A Julian Day begins at noon, so midnight ends in .5. Year -2 with month 25 shows the
        // missing year 0: 24 months after January 2 BC comes January 1 AD.
        double julian;
    } const cases[] = {
        {2000, 1, 1, 12, 0, 2451545.0},
        {1987, 1, 27, 0, 0, 2446822.5},
        {1600, 12, 31, 0, 0, 2305812.5},
        {837, 4, 10, 7, 12, 2026871.8},
        {333, 1, 27, 12, 0, 1842713.0},
        {-1001, 7, 12, 12, 0, 1356001.0},
        {-1001, 2, 29, 0, 0, 1355866.5},
        {-4713, 1, 1, 12, 0, 0.0},
        // The reform of 1582, and what it left out.
        {1582, 10, 4, 0, 0, 2299159.5},
        {1582, 10, 5, 0, 0, -1.0},
        {1582, 10, 14, 0, 0, -1.0},
        {1582, 10, 15, 0, 0, 2299160.5},
        // There was no such year.
        {0, 1, 1, 0, 0, -1.0},
        // 1 March, and 25 hours after 30 November 1999.
        {1900, 2, 29, 0, 0, 2415079.5},
        {2000, 0, 0, 24, 60, 2451513.5 + 1 / 24.0},
        // Months are carried first: 1 March 2027, 1 February 2025, 1 January 1 AD, and 10 and 15 October 1582.
        {2026, 12 + 3, 1, 0, 0, 2461465.5},
        {2026, -10, 1, 0, 0, 2460707.5},
        {-2, 25, 1, 0, 0, 1721423.5},
        {1583, -2, 10, 0, 0, -1.0},
        {1581, 22, 15, 0, 0, 2299160.5},
    };
    for (auto const& c : cases)
        EXPECT_DOUBLE_EQ(Date(c.year, c.month, c.day, c.hour, c.minute, 0, 0).julian(), c.julian)
            << c.year << "-" << c.month << "-" << c.day;
}

TEST(Date, KeepsEveryMillisecond)
{
    using namespace std::chrono;
    std::mt19937_64 random(1);
    // chrono applies the new calendar to all dates, so earlier times can't be compared with it.
    // The 16th comes first, not the 15th, because the loop also asks for the day before, and 14
    // October 1582 is no date.
    std::uniform_int_distribution<long long> anyTime(-12'219'206'400'000, 253'402'300'799'999); // 1582-10-16 to 9999-12-31
    for (int i = 0; i < 100'000; ++i) {
        sys_time<milliseconds> const time(milliseconds(anyTime(random)));
        // floor() goes to the earlier midnight before 1970 too, so the clock time is never
        // negative.
        auto const midnight = floor<days>(time);
        year_month_day const day(midnight);
        hh_mm_ss const clock(time - midnight);
        std::vector<int> const expected
            = {int(day.year()), int(unsigned(day.month())), int(unsigned(day.day())), int(weekday(midnight).c_encoding()),
                int(clock.hours().count()), int(clock.minutes().count()), int(clock.seconds().count()), int(clock.subseconds().count())};
        Date const date(Date::genericTimeToJulian(time.time_since_epoch().count()));
        ASSERT_EQ(fieldsOf(date.julian()), expected);
        // Doubles of this size lie 2^-31 or 2^-30 days apart, about 40 or 80 microseconds, so
        // rounding to the nearest millisecond restores the exact time.
        ASSERT_EQ(date.getTime(), time.time_since_epoch().count());
        _SYSTEMTIME fields;
        date.getGMTTime(fields);
        // However a moment is given, it has one value.
        ASSERT_EQ(Date::systemTimeToJulian(fields), date.julian());
        // On the 1st this asks for day 0, the last day of the month before, and the 24 hours carry
        // it forward again. The values must be identical, not just close.
        ASSERT_EQ(
            Date(fields.year, fields.month, fields.day - 1, fields.hour + 24, fields.minute, fields.second, fields.milliseconds).julian(),
            date.julian());
    }
}

TEST(Date, ReadsOldDatesInTheirCalendar)
{
    std::vector<int> const none(8);
    struct {
        // Reading changes calendar at 2299161.5: the day before still comes out as 5 October.
        // Years before 1 AD come out as 0, and so does 65536. Days begin at midnight, so
        // 1705426.25 is 0.75 days after 1705425.5, which is 18:00.
        double julian;
        std::vector<int> fields;
    } const cases[] = {
        {2299161.5, {1582, 10, 16, 6, 0, 0, 0, 0}},
        {2299161.5 - 1e-9, {1582, 10, 16, 6, 0, 0, 0, 0}}, // rounds up into the new calendar
        {2299160.5, {1582, 10, 5, 5, 0, 0, 0, 0}},
        {2299159.5, {1582, 10, 4, 4, 0, 0, 0, 0}},
        {2268991.5, {1500, 2, 29, 6, 0, 0, 0, 0}}, // a leap day that the new calendar doesn't have
        {1721423.5, {1, 1, 1, 6, 0, 0, 0, 0}},
        {1721423.5 - 1e-10, {1, 1, 1, 6, 0, 0, 0, 0}},
        {1705426.25, {0, 3, 15, 3, 18, 0, 0, 0}}, // the ides of March, 44 BC
        {0.0, {0, 1, 1, 1, 12, 0, 0, 0}},
        {25'657'776.5, {0, 7, 4, 6, 0, 0, 0, 0}}, // the year 65536
        {-1.0, none},
        {5e9, none},
        {std::numeric_limits<double>::infinity(), none},
        {std::nan(""), none},
    };
    for (auto const& c : cases)
        EXPECT_EQ(fieldsOf(c.julian), c.fields) << c.julian;

    _SYSTEMTIME fields;
    EXPECT_FALSE(Date::j2g(0.0, fields));
    EXPECT_FALSE(Date::j2j(Date::JULIAN_1582_OCT_15, fields));
    EXPECT_TRUE(Date::j2g(-5000.5, fields)); // 17 March 4727 BC
    EXPECT_EQ(listOf(fields), (std::vector<int>{0, 3, 17, 6, 0, 0, 0, 0}));
}

TEST(Date, TakesTheFractionOfADay)
{
    // Only the part after the point counts, so the 7 is dropped: 37845 seconds are 10:30:45.
    EXPECT_EQ(Date(2020, 6, 15, 7 + 37845 / 86400.0).julian(), Date(2020, 6, 15, 10, 30, 45, 0).julian());
    EXPECT_EQ(Date(2020, 6, 15, 0.999999999999).julian(), Date(2020, 6, 16, 0, 0, 0, 0).julian());
    EXPECT_EQ(Date(1582, 10, 10, 0.5).julian(), -1.0);
    EXPECT_EQ(Date(2020, 6, 15, 12).julian(), Date(2020, 6, 15, 0.5).julian()); // a whole number is an hour
}

TEST(Date, WritesUniversalTime)
{
    Date const date(987, 3, 5, 4, 7, 9, 999);
    EXPECT_EQ(textOf(textFrom(date, &Date::toHTTPString)), "Sat, 05 Mar 987 04:07:09 GMT");
    EXPECT_EQ(textOf(textFrom(date, &Date::toISODateString)), "0987-03-05");
    EXPECT_EQ(textOf(textFrom(date, &Date::toISODateTimeString)), "0987-03-05T04:07:09Z");
    EXPECT_EQ(textOf(textFrom<WString>(date, &Date::toISODateTimeString)), u"0987-03-05T04:07:09Z");
    // No date gives zeros: weekday 0 is Sunday, and month 0 has no name, which leaves two spaces
    // in a row.
    EXPECT_EQ(textOf(textFrom(Date(-1.0), &Date::toHTTPString)), "Sun, 00  00 00:00:00 GMT");
}

TEST(Date, PacksDOSTimes)
{
    // Years from 1980, month and day fill 7, 4 and 5 bits: 40, 6 and 15 make 0x50CF. Hour, minute
    // and half the seconds fill 5, 6 and 5: 10, 30 and 22 make 0x53D6. So 45 seconds come back as
    // 44.
    EXPECT_EQ(Date(2020, 6, 15, 10, 30, 45, 0).toDOSDate(0), 0x50CF53D6u);
    EXPECT_EQ(Date::dosDateToJulian(0x50CF53D6), Date(2020, 6, 15, 10, 30, 44, 0).julian());
    Date const first(1980, 1, 1, 0, 0, 0, 0), last(2107, 12, 31, 23, 59, 58, 0);
    for (Date date : {first, Date(1979, 12, 31, 23, 59, 59, 0), Date(1000.0), Date(-1.0)})
        EXPECT_EQ(Date::dosDateToJulian(static_cast<int>(date.toDOSDate(0))), first.julian()) << date.julian();
    // From 2044 on the top bit is set and the int is negative, so dosDateToJulian() has to treat
    // it as bits.
    for (Date date : {last, Date(2108, 1, 1, 0, 0, 0, 0), Date(70000, 1, 1, 0, 0, 0, 0), Date(1e300)})
        EXPECT_EQ(Date::dosDateToJulian(static_cast<int>(date.toDOSDate(0))), last.julian()) << date.julian();
}

TEST(Date, ReadsISOTexts)
{
    Date const morning(2020, 5, 17, 10, 30, 0, 0);
    struct {
        char const* text;
        // An offset is subtracted: 23:00 at -11:30 is 10:30 the next day. Without one the text is
        // in universal time. Digits past the milliseconds are cut, so .1239 is 123. A day dropped
        // in 1582 gives -1.0 even with an offset.
        double julian;
    } const cases[] = {
        {"2020-05-17T10:30:00Z", morning.julian()},
        {"2020-05-17T10:30", morning.julian()},
        {"2020-05-17T12:30:00+02:00", morning.julian()},
        {"2020-05-16T23:00:00.0-11:30", morning.julian()},
        {"2020-05-17T10:30:00.5Z", Date(2020, 5, 17, 10, 30, 0, 500).julian()},
        {"2020-05-17T10:30:00.1239", Date(2020, 5, 17, 10, 30, 0, 123).julian()},
        {"2020-05-17", Date(2020, 5, 17, 0, 0, 0, 0).julian()},
        {"2020-05-", Date(2020, 5, 1, 0, 0, 0, 0).julian()}, // a text may stop anywhere
        {"2020", Date(2020, 1, 1, 0, 0, 0, 0).julian()},
        {"12020-01-01", Date(12020, 1, 1, 0, 0, 0, 0).julian()},
        {"-0044-03-15", 1705425.5},
        {"1582-10-10T00:00:00+05:00", -1.0},
        {"", -1.0},
        {"-", -1.0},
        {nullptr, -1.0},
    };
    for (auto const& c : cases)
        EXPECT_EQ(Date::iso8601ToJulian(c.text), c.julian) << (c.text ? c.text : "null");

    // 4294969316 is 2^32 + 2020, a year that would pass as 2020 if it wrapped around in 32 bits.
    char const* const wrong[]
        = {"20-05-17", "0000-01-01", "4294969316-01-01", "+2020", "2020-13-01", "2020-00-01", "2020-5-17", "2020-05-32", "2020-05-017",
            "2020-05-17 10:30", "2020-05-17T25", "2020-05-17T10:60", "2020-05-17T10:30:60", "2020-05-17T10:30:00.Z",
            "2020-05-17T10:30:00ZX", "2020-05-17T10:30:00+2", "2020-05-17T10:30:00+02:00Z", "2020-05-17T10:30:00x", "2020--05"};
    for (char const* text : wrong) {
        SCOPED_TRACE(text);
        expectException(15, "Invalid ISO date/time string", [&] { Date::iso8601ToJulian(text); });
    }
}

TEST(Date, EqualsTheSameTime)
{
    Date const date(2440587.5);
    EXPECT_TRUE(date.equals(Date(1970, 1, 1, 0, 0, 0, 0)));
    EXPECT_FALSE(date.equals(Date(2440587.0)));
    EXPECT_FALSE(date.equals(String("x")));
    EXPECT_EQ(Date(0.0).hashCode(), 0);
    // The upper and lower halves of the double's bits are joined by OR. Exclusive or would give
    // another value, since both have bit 30 set.
    EXPECT_EQ(date.hashCode(), 0x41429EC5 | static_cast<int>(0xC0000000));
}

TEST(Date, TakesAnyFileTime)
{
    long long time;
    Date::AnsiTimeToGenericTime(-1, time);
    EXPECT_EQ(time, -1000);
    Date::AnsiTimeToGenericTime(std::numeric_limits<long>::max(), time);
    EXPECT_EQ(Date(Date::genericTimeToJulian(time)).toDOSDate(1), Date(2107, 12, 31, 23, 59, 58, 0).toDOSDate(0));
    // This is 2^63 - 1024, the largest double that still fits into a long long.
    EXPECT_EQ(Date(1e300).getTime(), 0x7FFFFFFFFFFFFC00);
}
