/*
 * Keeps a moment as a Julian Day, a count of days with a fraction, and converts it to and from
 * calendar fields, Unix times, DOS dates and several text forms. toJulian() builds the values and
 * DayAndTime takes them apart, both by way of whole milliseconds, so that rounding errors don't
 * shift a field. Dates before 15 October 1582 follow the Julian calendar, later ones the
 * Gregorian. Calendar dates in the year 0 or in the gap between the calendars become -1. Time zone
 * data is loaded once, when it is first asked for.
 */
#include "rq_core/util/Date.h"

#include "rq_core/util/CharTypes.h"
#include "rq_core/util/NumberText.h"
#include "rq_core/util/SystemTime.h"
#include "rq_core/util/UnixSystemException.h"

#include <bit>
#include <cerrno>
#include <cmath>
#include <mutex>
#include <sys/time.h>

namespace qel {

constinit int const Date::SECONDS_PER_DAY = 86400;
// These values end in .5 because a Julian Day begins at noon, which puts midnight halfway between
// two whole numbers.
constinit double const Date::JULIAN_0001_JAN_01 = 1721423.5;
constinit double const Date::JULIAN_1582_OCT_15 = 2299161.5;
constinit double const Date::JULIAN_1900_FEB_29 = 2415079.5;
constinit double const Date::JULIAN_1970_JAN_01 = 2440587.5;
constinit double const Date::DOS_DATE_BASE = 2444240.0; // noon; the midnight before is 2444239.5
constinit double const Date::DEFAULT_DATE_BASE = 0.0;

// The empty first entry lets months count from 1. It also gives an empty name to month 0, which
// fields have when a conversion failed.
constinit char const* const Date::s_Months[13] = {"", "Jan", "Feb", "Mar", "Apr", "May", "Jun", "Jul", "Aug", "Sep", "Oct", "Nov", "Dec"};
constinit char const* const Date::s_WeekDays[7] = {"Sun", "Mon", "Tue", "Wed", "Thu", "Fri", "Sat"};
constinit int const Date::s_daysInMonth[12] = {31, 28, 31, 30, 31, 30, 31, 31, 30, 31, 30, 31};
constinit bool Date::s_haveStaticData = false;
constinit TIMEZONEINFOtag Date::s_tzInfo{};
constinit int Date::s_tzId = 0;

namespace {

constexpr int MS_PER_DAY = 86400000;
/// Where the count of days begins.
constexpr double FIRST_DAY = -0.5;
/// 0xF0000000 days, about the year 11 million: localtime_r() still handles it.
constexpr double LAST_DAY = 4026531840.0;

// 1 January 1980, 00:00:00: the years since 1980 are 0, month and day are 1.
constexpr unsigned int FIRST_DOS_DATE = (1u << 5 | 1) << 16;
// 31 December 2107, 23:59:58: seven bits hold 127 years, and the seconds are stored halved.
constexpr unsigned int LAST_DOS_DATE = (127u << 9 | 12 << 5 | 31) << 16 | 23 << 11 | 59 << 5 | 29;

long long floorDivide(long long value, long long by)
{
    // Division in C++ cuts toward zero; a negative remainder takes off one more, which rounds
    // down. -1 by 7 gives -1, and so does -7 by 7. `by` must be positive.
    return value / by - (value % by < 0);
}

/// `day` is the Julian Day at noon. `milliseconds` count from the midnight before it; they may be negative or more than a day. All values
/// are made here, so that the same moment always has the same value.
double toJulian(long long day, long long milliseconds)
{
    // Day 2440588 with -1 ms carries -1 day and leaves 86399999 ms, so the result lies just below
    // 2440587.5, the midnight.
    long long const carried = floorDivide(milliseconds, MS_PER_DAY);
    return static_cast<double>(day + carried) - 0.5 + static_cast<double>(milliseconds - carried * MS_PER_DAY) / MS_PER_DAY;
}

/// A Julian Day rounded to the millisecond and cut at midnight.
struct DayAndTime {
    explicit DayAndTime(double julian)
    {
        // The half day moves the cut from noon to midnight: 2440587.5 becomes day 2440588, time 0.
        // Rounding comes before the cut, so a moment just before midnight becomes 00:00 of the
        // next day and never hour 24. The value must be in range, as llround() has no defined
        // result for one that doesn't fit; j2g() and j2j() check that first.
        long long const milliseconds = std::llround((julian + 0.5) * MS_PER_DAY);
        day = floorDivide(milliseconds, MS_PER_DAY);
        time = static_cast<int>(milliseconds - day * MS_PER_DAY);
    }

    /// The Julian Day at noon.
    long long day;
    // Milliseconds since midnight, from 0 to 86399999.
    int time;
};

/// 0 for a year that the record can't hold.
unsigned short yearField(long long year)
{
    return static_cast<unsigned short>(year > 0 && year <= 0xFFFF ? year : 0);
}

void setWeekDayAndTime(_SYSTEMTIME& fields, DayAndTime const& when)
{
    // Day 0 was a Monday, so one more makes Sunday 0: 2440588 + 1 leaves 4 modulo 7, a Thursday,
    // for 1 January 1970. Rounding down keeps the result from 0 to 6 for negative days too.
    fields.dayOfWeek = static_cast<unsigned short>(when.day + 1 - floorDivide(when.day + 1, 7) * 7);
    fields.hour = static_cast<unsigned short>(when.time / 3600000);
    fields.minute = static_cast<unsigned short>(when.time / 60000 % 60);
    fields.second = static_cast<unsigned short>(when.time / 1000 % 60);
    fields.milliseconds = static_cast<unsigned short>(when.time % 1000);
}

/// False when the value is no date.
bool toLocalTime(double julian, std::tm& time)
{
    // The negation covers the whole condition, so that NaN is refused as well.
    if (!(julian >= FIRST_DAY && julian <= LAST_DAY))
        return false;
    long seconds;
    Date::GenericTimeToAnsiTime(Date::julianToGenericTime(julian), seconds);
    return localtime_r(&seconds, &time);
}

void appendClock(String& text, _SYSTEMTIME const& fields)
{
    text.appendInteger(fields.hour, 2).append(":").appendInteger(fields.minute, 2).append(":").appendInteger(fields.second, 2);
}

void appendISODate(String& text, _SYSTEMTIME const& fields)
{
    text.appendInteger(fields.year, 4).append("-").appendInteger(fields.month, 2).append("-").appendInteger(fields.day, 2);
}

// Lets the WString overloads share the code of the String ones. The type of `write` picks the
// overload for String, whose result is then widened.
template<typename... Flags>
void writeWide(Date const& date, void (Date::*write)(String&, Flags...) const, WString& text, Flags... flags)
{
    String bytes;
    (date.*write)(bytes, flags...);
    text.setValue(bytes);
}

/// Reads an ISO 8601 text field by field. The text may end after any field; what is wrong in it throws.
class ISOReader {
public:
    explicit ISOReader(unsigned short const* text)
        : m_at(text)
    {
    }

    bool atEnd() const { return *m_at == 0; }

    /// The next character, which must be among `marks`; 0 at the end.
    char mark(char const* marks)
    {
        if (atEnd())
            return 0;
        for (; *marks; ++marks) {
            if (*m_at == static_cast<unsigned char>(*marks)) {
                ++m_at;
                return *marks;
            }
        }
        fail();
    }

    /// A number of two digits. False at the end.
    bool field(int& value, int least, int most) { return number(value, 2, 2, least, most); }
    // Nine digits always fit an int. The year 0 is refused here already.
    bool year(int& value) { return number(value, 4, 9, 1, INT_MAX); }

    /// Digits behind the decimal point; the first three of them count.
    void milliseconds(int& value)
    {
        if (atEnd())
            return;
        int const digits = countDigits();
        if (digits == 0)
            fail();
        value = 0;
        // Missing digits count as zeros and further ones are cut off, not rounded: ".5" gives 500
        // and ".1239" gives 123.
        for (int i = 0; i < 3; ++i)
            value = value * 10 + (i < digits ? m_at[i] - '0' : 0);
        m_at += digits;
    }

    [[noreturn]] static void fail() { throw IllegalArgumentException("Invalid ISO date/time string"); }

private:
    int countDigits() const
    {
        int digits = 0;
        while (isDigit(m_at[digits]))
            ++digits;
        return digits;
    }

    bool number(int& value, int minDigits, int maxDigits, int least, int most)
    {
        // `value` isn't touched then, so the caller's default stays.
        if (atEnd())
            return false;
        int const digits = countDigits();
        if (digits < minDigits || digits > maxDigits)
            fail();
        value = CPPUTILIntFromString<int>(m_at, digits, nullptr, 10);
        if (value < least || value > most)
            fail();
        m_at += digits;
        return true;
    }

    unsigned short const* m_at;
};

}

Date::Date()
    : m_julian(genericTimeToJulian(std::time(nullptr) * 1000LL))
{
}

// Whole days in the fraction are dropped: 0.25 and 1.25 both mean 06:00, which is 21600000 ms.
Date::Date(int year, int month, int day, double dayFraction)
    : m_julian(calendarDateToJulian(year, month, day, 0, 0, 0, static_cast<int>(std::lround(std::fmod(dayFraction, 1) * MS_PER_DAY))))
{
}

Date::~Date() = default;

int Date::hashCode() const
{
    // Folds the upper half of the bits onto the lower, so that both take part in the hash.
    auto const bits = std::bit_cast<unsigned long long>(m_julian);
    return static_cast<int>(bits >> 32 | bits);
}

bool Date::equals(Object const& other) const
{
    if (this == &other)
        return true;
    // Comparing exactly is enough, since toJulian() gives the same value for the same millisecond.
    auto const* date = dynamic_cast<Date const*>(&other);
    return date && date->m_julian == m_julian;
}

void Date::getLocalTime(_SYSTEMTIME& fields) const
{
    fields = {};
    std::tm time;
    if (toLocalTime(m_julian, time))
        AnsiTMToSystemTime(&time, &fields);
}

void Date::appendMailDate(String& text, _SYSTEMTIME const& fields, int yearDigits)
{
    text.append(s_WeekDays[fields.dayOfWeek]).append(", ").appendInteger(fields.day, 2).append(" ");
    text.append(s_Months[fields.month]).append(" ").appendInteger(fields.year, yearDigits).append(" ");
    appendClock(text, fields);
}

void Date::toHTTPString(String& text) const
{
    _SYSTEMTIME fields;
    getGMTTime(fields);
    text = "";
    appendMailDate(text, fields, 2);
    text.append(" GMT");
}

void Date::toSMTPString(String& text) const
{
    // Both begin with zeros because they are read even when the conversion fails; the offset is 0
    // then.
    _SYSTEMTIME fields{};
    std::tm time{};
    if (toLocalTime(m_julian, time))
        AnsiTMToSystemTime(&time, &fields);
    // In minutes east of UTC: 19800 seconds give 330, written "+0530". The remainder has the sign
    // of the offset, -210 % 60 being -30, so both parts need abs() behind the sign.
    long const offset = time.tm_gmtoff / 60;
    text = "";
    appendMailDate(text, fields, 4);
    text.append(offset > 0 ? " +" : " -").appendInteger(std::abs(offset / 60), 2).appendInteger(std::abs(offset % 60), 2);
}

void Date::toISODateString(String& text) const
{
    _SYSTEMTIME fields;
    getGMTTime(fields);
    text = "";
    appendISODate(text, fields);
}

void Date::toISODateTimeString(String& text) const
{
    _SYSTEMTIME fields;
    getGMTTime(fields);
    text = "";
    appendISODate(text, fields);
    text.append("T");
    appendClock(text, fields);
    text.append("Z");
}

void Date::toDateString(String& text, unsigned int flags) const
{
    _SYSTEMTIME fields;
    getLocalTime(fields);
    text = dateString(fields, flags);
}

String Date::dateString(_SYSTEMTIME const& fields, unsigned int flags)
{
    String text;
    // Bit 1 asks for the short form, such as 3/9/2024. Otherwise the text is like "Sat, Mar 9,
    // 2024".
    if (flags & 1)
        return text.appendInteger(fields.month).append("/").appendInteger(fields.day).append("/").appendInteger(fields.year);
    // The remainders keep fields that a caller filled in within the tables; month 13 gets the
    // empty name.
    text.append(s_WeekDays[fields.dayOfWeek % 7]).append(", ").append(s_Months[fields.month % 13]).append(" ");
    return text.appendInteger(fields.day).append(", ").appendInteger(fields.year);
}

void Date::toTimeString(String& text, unsigned int flags) const
{
    constexpr unsigned int HOUR_ONLY = 1, NO_SECONDS = 2, NO_AM_PM = 4, HOURS_24 = 8;
    _SYSTEMTIME fields;
    getLocalTime(fields);
    bool const twelveHours = !(flags & HOURS_24);
    text = "";
    // On the twelve-hour clock 0 and 12 both become 12, and 13 becomes 1.
    text.appendInteger(twelveHours ? (fields.hour + 11) % 12 + 1 : fields.hour);
    if (!(flags & HOUR_ONLY)) {
        text.append(":").appendInteger(fields.minute, 2);
        if (!(flags & NO_SECONDS))
            text.append(":").appendInteger(fields.second, 2);
    }
    if (!(flags & NO_AM_PM))
        text.append(twelveHours && fields.hour >= 12 ? " PM" : " AM");
}

void Date::toHTTPString(WString& text) const
{
    writeWide(*this, &Date::toHTTPString, text);
}

void Date::toSMTPString(WString& text) const
{
    writeWide(*this, &Date::toSMTPString, text);
}

void Date::toISODateString(WString& text) const
{
    writeWide(*this, &Date::toISODateString, text);
}

void Date::toISODateTimeString(WString& text) const
{
    writeWide(*this, &Date::toISODateTimeString, text);
}

void Date::toDateString(WString& text, unsigned int flags) const
{
    writeWide(*this, &Date::toDateString, text, flags);
}

void Date::toTimeString(WString& text, unsigned int flags) const
{
    writeWide(*this, &Date::toTimeString, text, flags);
}

unsigned int Date::toDOSDate(short local)
{
    _SYSTEMTIME fields;
    if (local)
        getLocalTime(fields);
    else
        getGMTTime(fields);
    // A year that doesn't fit the record is 0, long ago as well as far ahead.
    bool const later = fields.year ? fields.year > 2107 : m_julian > JULIAN_1970_JAN_01;
    // Must come before the test for 1980, which would take a year too large for the record, and
    // therefore 0, for an early one.
    if (later)
        return LAST_DOS_DATE;
    if (fields.year < 1980)
        return FIRST_DOS_DATE;
    // Seven bits for the year, four for the month, five for the day: 15 March 2000 gives 20 << 9 |
    // 3 << 5 | 15 = 10351.
    unsigned int const date = (fields.year - 1980u) << 9 | 1u * fields.month << 5 | fields.day;
    // Only 5 bits are left for the seconds, so they are halved and an odd one is lost: 12:30:11
    // comes back as 12:30:10.
    unsigned int const time = 1u * fields.hour << 11 | 1u * fields.minute << 5 | fields.second / 2u;
    return date << 16 | time;
}

double Date::dosDateToJulian(int date)
{
    // From 2044 on the highest bit is set and the int is negative; the masks remove the sign bits
    // that the shift brings in. Month and day aren't checked: a date of 0 counts back from 1980 to
    // 30 November 1979.
    return calendarDateToJulian(
        (date >> 25 & 0x7F) + 1980, date >> 21 & 0xF, date >> 16 & 0x1F, date >> 11 & 0x1F, date >> 5 & 0x3F, (date & 0x1F) * 2, 0);
}

// Fields beyond their range carry over instead of failing: month 13 is January of the next year,
// month 0 December of the year before, and a negative minute lies in an earlier hour.
// iso8601ToJulian() and dosDateToJulian() rely on this.
double Date::calendarDateToJulian(int year, int month, int day, int hour, int minute, int second, int millisecond)
{
    // Years go from -1 straight to 1, so 0 names none.
    if (year == 0)
        return -1.0;
    // Here 1 BC is the year 0, since it comes right before 1 AD.
    long long const carriedYears = floorDivide(month - 1LL, 12);
    long long const fullYear = (year < 0 ? year + 1LL : year) + carriedYears;
    month = static_cast<int>(month - 12 * carriedYears);

    // 4 October 1582 was followed by the 15th. This is tested after the months were carried, so
    // that month 22 of 1581 is caught too.
    bool const dropped = fullYear == 1582 && month == 10 && day > 4 && day < 15;
    if (dropped)
        return -1.0;
    bool const gregorian = fullYear > 1582 || (fullYear == 1582 && (month > 10 || (month == 10 && day > 14)));

    // Years begin in March, so that the leap day is their last.
    double const countedYear = static_cast<double>(month > 2 ? fullYear : fullYear - 1);
    // March is month 4, while January and February are 14 and 15 of the year before.
    double const countedMonth = month + (month > 2 ? 1.0 : 13.0);
    // 30.6001 days a month, rounded down, give the real lengths from March on: 122, 153 and 183
    // for March, April and May are 31 and 30 apart. For 1 January 1970 the sum is 719177 + 428 + 1
    // + 1720995 = 2440601.
    double days = std::floor(365.25 * countedYear) + std::floor(30.6001 * countedMonth) + day + 1720995;
    if (gregorian) {
        double const century = std::floor(0.01 * countedYear);
        // Takes out the leap days that the Gregorian calendar skips. With century 19 this is 2 -
        // 19 + 4 = -13, which turns 2440601 into 2440588.
        days += 2 - century + std::floor(0.25 * century);
    }
    // toJulian() carries what exceeds the day, so 24:00 becomes the next midnight. 60LL makes the
    // whole product long long, so large fields don't overflow.
    return toJulian(static_cast<long long>(days), ((hour * 60LL + minute) * 60 + second) * 1000 + millisecond);
}

double Date::systemTimeToJulian(_SYSTEMTIME const& fields)
{
    return calendarDateToJulian(fields.year, fields.month, fields.day, fields.hour, fields.minute, fields.second, fields.milliseconds);
}

bool Date::julianToSystemTime(double julian, _SYSTEMTIME& fields)
{
    // Half a millisecond, since the fields are rounded.
    return julian + 0.5 / MS_PER_DAY >= JULIAN_1582_OCT_15 ? j2g(julian, fields) : j2j(julian, fields);
}

bool Date::j2g(double julian, _SYSTEMTIME& fields)
{
    fields = {};
    // Exactly 0 is refused too, as are NaN and values too large for DayAndTime.
    if (julian == 0 || !(std::abs(julian) <= LAST_DAY))
        return false;

    // Algorithm 199 of the ACM: quarters of days since 1 March of the year 0, cut into centuries, years and months.
    DayAndTime const when(julian);
    long long const quarters = 4 * when.day - 6884477;
    // 400 years have 146097 days, so an average century has as many quarters. Day 2440588 gives
    // 2877875 quarters: century 19 and day 25508 in it.
    long long const century = floorDivide(quarters, 146097);
    long long const dayOfCentury = (quarters - century * 146097) / 4;
    // Four years have 1461 days. Day 25508 falls into year 69, as its day 307, where 1 March is
    // day 1.
    long long const yearOfCentury = (4 * dayOfCentury + 3) / 1461;
    long long const dayOfYear = (4 * dayOfCentury + 3 - 1461 * yearOfCentury + 4) / 4;
    // Five months from March on have 153 days together. Day 307 gives month 10, day 1. Months 10
    // and 11 are January and February, which belong to the next calendar year, so the result is 1
    // January 1970.
    long long const month = (5 * dayOfYear - 3) / 153;
    fields.year = yearField(century * 100 + yearOfCentury + (month < 10 ? 0 : 1));
    fields.month = static_cast<unsigned short>(month < 10 ? month + 3 : month - 9);
    fields.day = static_cast<unsigned short>((5 * dayOfYear - 3 - 153 * month + 5) / 5);
    setWeekDayAndTime(fields, when);
    return true;
}

bool Date::j2j(double julian, _SYSTEMTIME& fields)
{
    fields = {};
    if (!(julian >= FIRST_DAY && julian < JULIAN_1582_OCT_15))
        return false;

    // The Julian Day at noon of 1 January of the year 1.
    constexpr long long NEW_YEAR_1_AD = 1721424;
    DayAndTime const when(julian);
    long long const days = when.day - NEW_YEAR_1_AD;
    // The 3 puts the leap day at the end of every fourth year: day 1460 still belongs to year 4,
    // and day 1461 begins year 5.
    long long const year = floorDivide(4 * days + 3, 1461) + 1;
    long long dayOfYear = days - 365 * (year - 1) - floorDivide(year - 1, 4);
    int month = 0;
    auto const daysIn = [&](int m) { return m == 1 && year % 4 == 0 ? 29 : s_daysInMonth[m]; };
    for (; dayOfYear >= daysIn(month); ++month)
        dayOfYear -= daysIn(month);
    // Years before 1 AD become 0, while the other fields are still filled in and the result is
    // true.
    fields.year = yearField(year);
    fields.month = static_cast<unsigned short>(month + 1);
    fields.day = static_cast<unsigned short>(dayOfYear + 1);
    setWeekDayAndTime(fields, when);
    return true;
}

double Date::iso8601ToJulian(unsigned short const* text)
{
    if (!text)
        return -1.0;
    // A minus means a year BC: "-0001" comes right before "0001".
    bool const beforeChrist = *text == '-';
    ISOReader iso(beforeChrist ? text + 1 : text);
    int year = 0, month = 1, day = 1, hour = 0, minute = 0, second = 0, millisecond = 0, offset = 0;
    // Stops where the text ends, and what wasn't read keeps its default: "2004-05" means 1 May
    // 2004, 00:00. A field or mark that is wrong throws instead.
    bool const complete = iso.year(year) && iso.mark("-") && iso.field(month, 1, 12) && iso.mark("-") && iso.field(day, 1, 31)
        && iso.mark("T") && iso.field(hour, 0, 24) && iso.mark(":") && iso.field(minute, 0, 59) && iso.mark(":")
        && iso.field(second, 0, 59);
    if (complete) {
        char zone;
        // A fraction may stand before the zone, so the loop goes on to the mark behind it. At the
        // end of the text the mark is 0 and the offset stays 0.
        while ((zone = iso.mark(".+-Z")) == '.')
            iso.milliseconds(millisecond);
        int hours = 0, minutes = 0;
        if (zone != 'Z' && iso.field(hours, 0, 24) && iso.mark(":"))
            iso.field(minutes, 0, 59);
        offset = (hours * 60 + minutes) * (zone == '-' ? -1 : 1);
        if (!iso.atEnd())
            iso.fail();
    }
    // Taking the offset off gives UTC: "01:00:00+02:00" has offset 120, and minute -120 leads to
    // 23:00 of the day before.
    return calendarDateToJulian(beforeChrist ? -year : year, month, day, hour, minute - offset, second, millisecond);
}

double Date::iso8601ToJulian(char const* text)
{
    return iso8601ToJulian(WString(text).value());
}

long long Date::julianToGenericTime(double julian)
{
    // LATEST is the largest double below 2^63; 2^63 itself would not fit the cast.
    constexpr double EARLIEST = -0x1p63, LATEST = 0x1.fffffffffffffp62;
    // In this order NaN becomes the earliest time.
    return static_cast<long long>(std::fmin(std::fmax(std::round((julian - JULIAN_1970_JAN_01) * MS_PER_DAY), EARLIEST), LATEST));
}

double Date::genericTimeToJulian(long long milliseconds)
{
    // toJulian() wants the day at noon, half a day after JULIAN_1970_JAN_01, and counts the
    // milliseconds from the midnight before it.
    constexpr int NOON_1970_JAN_01 = 2440588;
    return toJulian(NOON_1970_JAN_01, milliseconds);
}

void Date::AnsiTimeToGenericTime(long seconds, long long& milliseconds)
{
    // Times from file systems can be any number.
    if (__builtin_mul_overflow(seconds, 1000, &milliseconds))
        milliseconds = seconds < 0 ? LLONG_MIN : LLONG_MAX;
}

void Date::GenericTimeToAnsiTime(long long const& milliseconds, long& seconds)
{
    seconds = milliseconds / 1000;
}

int Date::AnsiTMToSystemTime(std::tm const* time, _SYSTEMTIME* fields)
{
    *fields = {};
    // tm_year counts from 1900 and tm_mon from 0. The sum is long long, so a huge year can't
    // overflow before yearField() makes it 0.
    fields->year = yearField(time->tm_year + 1900LL);
    fields->month = static_cast<unsigned short>(time->tm_mon + 1);
    fields->dayOfWeek = static_cast<unsigned short>(time->tm_wday);
    fields->day = static_cast<unsigned short>(time->tm_mday);
    fields->hour = static_cast<unsigned short>(time->tm_hour);
    fields->minute = static_cast<unsigned short>(time->tm_min);
    fields->second = static_cast<unsigned short>(time->tm_sec);
    return 0;
}

unsigned int Date::getTickCount()
{
    timeval now;
    if (gettimeofday(&now, nullptr) != 0)
        throw UnixSystemException(errno, "gettimeofday failed");
    // The milliseconds wrap at 2^32, about every 49.7 days. An unsigned difference of two counts
    // stays right across that point. Setting the system clock moves the count too.
    return static_cast<unsigned int>(now.tv_sec) * 1000 + static_cast<unsigned int>(now.tv_usec) / 1000;
}

void Date::loadStaticData()
{
    static constinit std::once_flag once;
    // Threads that come here during the first call wait until the data is complete. If that call
    // throws, the next one tries again.
    std::call_once(once, [] {
        s_tzId = GetTimeZoneInformation(&s_tzInfo);
        s_haveStaticData = true;
    });
}

TIMEZONEINFOtag const* Date::getTZInfo()
{
    loadStaticData();
    // This is static data: the caller must not free it, and the pointer stays valid.
    return &s_tzInfo;
}

int Date::getTZId()
{
    loadStaticData();
    return s_tzId;
}

}
