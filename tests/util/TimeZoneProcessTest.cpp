/*
 * Moves the process from one time zone to another through the TZ variable and checks zone data,
 * mail dates and the texts shown to people. The zone is shared by the whole process:
 * GetTimeZoneInformation() reads it afresh on each call, while Date::getTZId() and
 * Date::getTZInfo() keep the zone they met first. Dates are held in UTC and moved to local time
 * when they are written, so most expected texts differ from the hours put in.
 */
#include "rq_core/util/Date.h"
#include "rq_core/util/SystemTime.h"
#include "util/Texts.h"

#include <gtest/gtest.h>

#include <atomic>
#include <cstdlib>
#include <thread>

using namespace qel;

namespace {

// In these strings the number counts hours west of Greenwich, so EST5 lies five hours behind UTC
// and IST-5:30 lies ahead of it. M3.2.0 is the second Sunday in March, when daylight time begins.
constexpr char NEW_YORK[] = "EST5EDT,M3.2.0,M11.1.0";
constexpr char LONDON[] = "GMT0BST,M3.5.0/1,M10.5.0";
constexpr char KOLKATA[] = "IST-5:30";
constexpr char DUBLIN[] = "IST-1GMT0,M10.5.0,M3.5.0/1"; // standard time in summer

void moveTo(char const* zone)
{
    setenv("TZ", zone, 1);
    // The C library takes up the changed variable for certain only after this call.
    tzset();
}

std::string timeString(int hour, int minute, int second, unsigned int flags)
{
    String text;
    Date(2024, 7, 14, hour, minute, second, 0).toTimeString(text, flags);
    return textOf(text);
}

}

TEST(TimeZone, IsReadEachTime)
{
    struct {
        char const* zone;
        // The id is 2 for a zone with daylight time, whatever the date, and 1 for one without. The
        // bias is in minutes to be added to local time to get UTC: 300 for New York, -330 for
        // India.
        int id, bias;
        // Names are cut to 31 characters, as the last row shows.
        char const* standardName;
        char const* daylightName;
    } const cases[] = {
        {NEW_YORK, 2, 300, "EST", "EDT"},
        {KOLKATA, 1, -330, "IST", "IST"},
        {"UTC0", 1, 0, "UTC", "UTC"},
        {"<ABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789>1", 1, 60, "ABCDEFGHIJKLMNOPQRSTUVWXYZ01234", "ABCDEFGHIJKLMNOPQRSTUVWXYZ01234"},
    };
    for (auto const& c : cases) {
        // tzset() is left out on purpose of the check: the function called next has to notice the
        // new zone itself.
        setenv("TZ", c.zone, 1);
        TIMEZONEINFOtag zone;
        EXPECT_EQ(GetTimeZoneInformation(&zone), c.id) << c.zone;
        EXPECT_EQ(zone.bias, c.bias);
        EXPECT_STREQ(zone.standardName, c.standardName);
        EXPECT_STREQ(zone.daylightName, c.daylightName);
        EXPECT_EQ(zone.standardBias, 0);
        EXPECT_EQ(zone.daylightBias, -60);
    }
}

TEST(TimeZone, IsThereWhileOthersComputeLocalTime)
{
    moveTo("Europe/Berlin"); // from a file: then the names go for a moment
    TIMEZONEINFOtag before, zone;
    GetTimeZoneInformation(&before);
    std::atomic<bool> isDone = false;
    // Computing local time may load the zone again and again. Meanwhile the loop below must never
    // catch a missing or half-written name.
    std::thread other([&] {
        _SYSTEMTIME now;
        for (int i = 0; i < 50000; ++i)
            GetLocalTime(&now);
        isDone = true;
    });
    while (!isDone) {
        GetTimeZoneInformation(&zone);
        EXPECT_STREQ(zone.standardName, before.standardName);
        EXPECT_STREQ(zone.daylightName, before.daylightName);
    }
    other.join();
}

TEST(TimeZone, IsKeptFromTheFirstDateOn)
{
    moveTo(NEW_YORK);
    EXPECT_EQ(Date::getTZId(), 2);
    moveTo(KOLKATA);
    // The first question has fixed the answer, so the move to India changes neither the id nor the
    // bias.
    EXPECT_EQ(Date::getTZId(), 2);
    EXPECT_EQ(Date::getTZInfo()->bias, 300);
}

TEST(TimeZone, MailDatesHaveTheOffsetOfTheirDay)
{
    // As `TZ=zone date -R -d @time` writes them, but for "-0000".
    struct {
        char const* zone;
        // Seconds since 1970 in UTC. 1705314645 is 10:30:45 on 15 January 2024, which New York
        // writes as 05:30:45 with -0500; in July its offset is -0400.
        long time;
        char const* text;
    } const cases[] = {
        {NEW_YORK, 1705314645, "Mon, 15 Jan 2024 05:30:45 -0500"},
        {NEW_YORK, 1720953045, "Sun, 14 Jul 2024 06:30:45 -0400"},
        {LONDON, 1705314645, "Mon, 15 Jan 2024 10:30:45 -0000"},
        {DUBLIN, 1720953045, "Sun, 14 Jul 2024 11:30:45 +0100"},
        {KOLKATA, 1720953045, "Sun, 14 Jul 2024 16:00:45 +0530"},
        {"NST3:30", 1705314645, "Mon, 15 Jan 2024 07:00:45 -0330"},
    };
    for (auto const& c : cases) {
        moveTo(c.zone);
        String text;
        Date(Date::genericTimeToJulian(c.time * 1000)).toSMTPString(text);
        EXPECT_EQ(textOf(text), c.text) << c.zone;
    }
    String text;
    // A negative date has no calendar day: the numbers become zeros, the month stays empty, and
    // the offset is zero although the zone is still 3:30 behind UTC.
    Date(-1.0).toSMTPString(text);
    EXPECT_EQ(textOf(text), "Sun, 00  0000 00:00:00 -0000");
}

TEST(TimeZone, MovesDatesForPeople)
{
    moveTo(NEW_YORK);
    // Half past midnight in UTC is still 20:30 of the day before in New York, so the date shown
    // must be the 14th.
    Date evening(2024, 7, 15, 0, 30, 45, 0);
    String text;
    evening.toDateString(text, 0);
    EXPECT_EQ(textOf(text), "Sun, Jul 14, 2024");
    WString wide;
    evening.toDateString(wide, 1);
    EXPECT_EQ(textOf(wide), u"7/14/2024");
    // A DOS time counts seconds in steps of two, so 45 comes back as 44.
    EXPECT_EQ(Date::dosDateToJulian(static_cast<int>(evening.toDOSDate(1))), Date(2024, 7, 14, 20, 30, 44, 0).julian());

    // With no offset the hours below come out as they went in, and just the format is tested.
    moveTo("UTC0");
    struct {
        int hour, minute, second;
        // The bits combine: 1 leaves out minutes and seconds, 2 the seconds, 4 the AM or PM, and
        // 12 gives the 24-hour clock without either.
        unsigned int flags;
        char const* text;
    } const cases[] = {
        {13, 5, 9, 0, "1:05:09 PM"},
        {13, 5, 9, 2, "1:05 PM"},
        {13, 5, 9, 1, "1 PM"},
        {13, 5, 9, 4, "1:05:09"},
        {13, 5, 9, 12, "13:05:09"},
        {13, 5, 9, 8, "13:05:09 AM"},
        {0, 30, 0, 0, "12:30:00 AM"},
        {12, 0, 0, 2, "12:00 PM"},
    };
    for (auto const& c : cases)
        EXPECT_EQ(timeString(c.hour, c.minute, c.second, c.flags), c.text);
}

TEST(TimeZone, StandsBetweenTheTwoClocks)
{
    moveTo(KOLKATA);
    long const before = std::time(nullptr);
    _SYSTEMTIME utc, local;
    EXPECT_EQ(GetSystemTime(&utc), 0);
    EXPECT_EQ(GetLocalTime(&local), 0);
    double const now = Date::systemTimeToJulian(utc);
    // The start was cut to whole seconds and so cannot lie after the UTC reading, while the Date
    // made in the next line cannot lie before it.
    EXPECT_GE(Date(now).getTime(), before * 1000);
    EXPECT_LE(Date(now).getTime(), Date().getTime());
    // India is 330 minutes ahead; the tolerance of one minute covers the moment between the two
    // readings and the rounding of doubles.
    EXPECT_NEAR((Date::systemTimeToJulian(local) - now) * 24 * 60, 330, 1);
}
