#pragma once

#include "rq_core/iface/SharedRecords.h"
#include "rq_core/util/WString.h"

#include <ctime>

namespace qel {

/// A point in time, exact to the millisecond.
///
///     String text;
///     Date().toISODateTimeString(text);                    // now: 2026-12-24T13:05:09Z
///     Date const day(Date::iso8601ToJulian("2026-12-24")); // at 0:00 UTC
///
/// Its value is a Julian Day: days in UTC, counted from noon to noon, so that midnight is .5. Days up to 15 October 1582 are read in the
/// Julian calendar: that day itself comes back as 5 October. The year -1 is 1 BC, and 30 February counts as 2 March.
class Date : public Object {
public:
    static int const SECONDS_PER_DAY;
    static double const JULIAN_0001_JAN_01;
    /// In spite of its name this is 16 October 1582, the first day that is read in the Gregorian calendar.
    static double const JULIAN_1582_OCT_15;
    /// 1 March 1900, since there was no 29 February.
    static double const JULIAN_1900_FEB_29;
    static double const JULIAN_1970_JAN_01;
    /// Noon of 1 January 1980.
    static double const DOS_DATE_BASE;
    static double const DEFAULT_DATE_BASE;

    /// Now, in whole seconds.
    Date();
    explicit Date(double julian)
        : m_julian(julian)
    {
    }
    /// An integer of 64 bits counts seconds or milliseconds, not days: see genericTimeToJulian().
    template<std::integral Time>
    explicit Date(Time)
        requires(sizeof(Time) == sizeof(long long))
    = delete;
    Date(int year, int month, int day, int hour = 0, int minute = 0, int second = 0, int millisecond = 0)
        : m_julian(calendarDateToJulian(year, month, day, hour, minute, second, millisecond))
    {
    }
    /// `dayFraction` is the time of day: 0.5 is noon.
    Date(int year, int month, int day, double dayFraction);
    Date(Date const&) = default;
    Date& operator=(Date const&) = default;
    ~Date() override;

    int hashCode() const override;
    bool equals(Object const& other) const override;

    double julian() const { return m_julian; }
    /// Milliseconds since 1970.
    long long getTime() const { return julianToGenericTime(m_julian); }
    /// Calendar fields in UTC; all zero when the value is no date. Years that don't fit the record are 0.
    void getGMTTime(_SYSTEMTIME& fields) const { julianToSystemTime(m_julian, fields); }
    /// Calendar fields in local time and whole seconds, always in the Gregorian calendar.
    void getLocalTime(_SYSTEMTIME& fields) const;

    // These replace `text`; toString() has no text for dates. For a date without a time of day use toISODateString(): the forms in local
    // time may show the day before.

    /// 'Thu, 01 Jan 1970 00:00:00 GMT'
    void toHTTPString(String& text) const;
    void toHTTPString(WString& text) const;
    /// Local time, as in mail headers: 'Thu, 01 Jan 1970 01:00:00 +0100'
    void toSMTPString(String& text) const;
    void toSMTPString(WString& text) const;
    /// '1970-01-01'
    void toISODateString(String& text) const;
    void toISODateString(WString& text) const;
    /// '1970-01-01T00:00:00Z'
    void toISODateTimeString(String& text) const;
    void toISODateTimeString(WString& text) const;
    /// The local date as dateString() writes it.
    void toDateString(String& text, unsigned int flags = 0) const;
    void toDateString(WString& text, unsigned int flags = 0) const;
    /// Local time, '1:05:09 PM'. Flags: 1 the hour alone, 2 no seconds, 4 no "AM" or "PM", 8 hours from 0 to 23. The 24-hour clock is 12,
    /// '13:05:09': 8 alone writes an "AM" behind it.
    void toTimeString(String& text, unsigned int flags = 0) const;
    void toTimeString(WString& text, unsigned int flags = 0) const;
    /// 'Thu, Jan 1, 1970', or '1/1/1970' with flag 1.
    static String dateString(_SYSTEMTIME const& fields, unsigned int flags = 0);

    /// Date and time as in ZIP headers, the date in the high half; local time unless `local` is 0.
    /// What lies outside 1980 to 2107 becomes the first or last time that fits.
    unsigned int toDOSDate(short local);
    /// Takes the time for UTC, so it undoes toDOSDate(0) only.
    static double dosDateToJulian(int date);

    /// Fields out of their range are carried into the next. Year 0 and the days that the reform of 1582 left out give -1.0.
    static double calendarDateToJulian(int year, int month, int day, int hour = 0, int minute = 0, int second = 0, int millisecond = 0);
    static double systemTimeToJulian(_SYSTEMTIME const& fields);
    /// Fields in the calendar of their time. False, with all fields zero, when there is no such date.
    static bool julianToSystemTime(double julian, _SYSTEMTIME& fields);
    /// Like julianToSystemTime(), but always in the Gregorian calendar.
    static bool j2g(double julian, _SYSTEMTIME& fields);
    /// Like julianToSystemTime(), but always in the Julian calendar, and false from JULIAN_1582_OCT_15 on.
    static bool j2j(double julian, _SYSTEMTIME& fields);

    /// Reads "2026-12-24T13:05:09.5+01:00" or as much of it as is there: the text may end after any field, but an offset or "Z" only
    /// follows seconds. Time without an offset is UTC. Without its dashes a date is taken for a year: "20261224". The empty text gives
    /// -1.0, a wrong one throws IllegalArgumentException.
    static double iso8601ToJulian(unsigned short const* text);
    static double iso8601ToJulian(char const* text);

    // "Generic" times are milliseconds since 1970, "Ansi" times are those of the C library.

    static long long julianToGenericTime(double julian);
    static double genericTimeToJulian(long long milliseconds);
    static void AnsiTimeToGenericTime(long seconds, long long& milliseconds);
    static void GenericTimeToAnsiTime(long long const& milliseconds, long& seconds);
    /// Returns 0.
    static int AnsiTMToSystemTime(std::tm const* time, _SYSTEMTIME* fields);

    /// Milliseconds of the wall clock; wraps around.
    static unsigned int getTickCount();

    /// Reads the process's time zone, once.
    static void loadStaticData();
    static TIMEZONEINFOtag const* getTZInfo();
    /// 2 when the zone has daylight saving time at some time of the year, else 1.
    static int getTZId();

private:
    /// 'Thu, 01 Jan 1970 00:00:00'
    static void appendMailDate(String& text, _SYSTEMTIME const& fields, int yearDigits);

    static char const* const s_Months[13];
    static char const* const s_WeekDays[7];
    static int const s_daysInMonth[12];
    static bool s_haveStaticData;
    static TIMEZONEINFOtag s_tzInfo;
    static int s_tzId;

    double m_julian;
};

}
