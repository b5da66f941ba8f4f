/*
 * Turns a moment or an elapsed time into text by walking through a format and putting a field in
 * for each token it finds, such as "yyyy" or "[+h]". formatDate() and formatTime() each have a
 * table that pairs tokens with small functions; writeFields() looks up the token at the current
 * position and has its function append through a DateWriter or TimeWriter. A writer splits the
 * moment into calendar fields once, when it is made. Elapsed tokens leave state in the TimeWriter
 * that changes what later minutes and seconds mean.
 */
#include "rq_core/util/Date.h"
#include "rq_core/util/NumberFormatter.h"
#include "rq_core/util/Utf16Literal.h"

#include <cmath>
#include <iterator>

namespace qel {

// clang-format off
unsigned short const* NumberFormatter::DateFormat_Day() { return utf16<"d">; }
unsigned short const* NumberFormatter::DateFormat_Day_2() { return utf16<"dd">; }
unsigned short const* NumberFormatter::DateFormat_DayOfWeek() { return utf16<"DDDD">; }
unsigned short const* NumberFormatter::DateFormat_DayOfWeek_3() { return utf16<"DDD">; }
unsigned short const* NumberFormatter::DateFormat_DayOfWeek_2() { return utf16<"DD">; }
// "m" is also the token of the minutes; the two don't clash because dates and times are looked up
// in separate tables.
unsigned short const* NumberFormatter::DateFormat_Month() { return utf16<"m">; }
unsigned short const* NumberFormatter::DateFormat_Month_2() { return utf16<"mm">; }
unsigned short const* NumberFormatter::DateFormat_MonthName() { return utf16<"MMMM">; }
unsigned short const* NumberFormatter::DateFormat_MonthName_3() { return utf16<"MMM">; }
unsigned short const* NumberFormatter::DateFormat_MonthName_1() { return utf16<"M">; }
unsigned short const* NumberFormatter::DateFormat_Year() { return utf16<"yyyy">; }
unsigned short const* NumberFormatter::DateFormat_Year_2() { return utf16<"yy">; }
unsigned short const* NumberFormatter::DateFormat_LongDate() { return utf16<"[LongDate]">; }
unsigned short const* NumberFormatter::DateFormat_ShortDate() { return utf16<"[ShortDate]">; }
unsigned short const* NumberFormatter::DateFormat_Quarter() { return utf16<"[Quarter]">; }
unsigned short const* NumberFormatter::DateFormat_Half() { return utf16<"[Half]">; }
unsigned short const* NumberFormatter::DateFormat_DateSep() { return utf16<"[DS]">; }

unsigned short const* NumberFormatter::TimeFormat_Hour24() { return utf16<"H">; }
unsigned short const* NumberFormatter::TimeFormat_Hour24_2() { return utf16<"HH">; }
unsigned short const* NumberFormatter::TimeFormat_Hour12() { return utf16<"h">; }
unsigned short const* NumberFormatter::TimeFormat_Hour12_2() { return utf16<"hh">; }
unsigned short const* NumberFormatter::TimeFormat_Minute() { return utf16<"m">; }
unsigned short const* NumberFormatter::TimeFormat_Minute_2() { return utf16<"mm">; }
unsigned short const* NumberFormatter::TimeFormat_Second() { return utf16<"s">; }
unsigned short const* NumberFormatter::TimeFormat_Second_2() { return utf16<"ss">; }
unsigned short const* NumberFormatter::TimeFormat_AMPM_Upper() { return utf16<"AM">; }
unsigned short const* NumberFormatter::TimeFormat_AP_Upper() { return utf16<"A">; }
unsigned short const* NumberFormatter::TimeFormat_AMPM_Lower() { return utf16<"am">; }
unsigned short const* NumberFormatter::TimeFormat_AP_Lower() { return utf16<"a">; }
// Only the digits are written, so the format brings its own point: "H.[.h]" gives "6.25" at 06:15.
unsigned short const* NumberFormatter::TimeFormat_FracHour() { return utf16<"[.h]">; }
unsigned short const* NumberFormatter::TimeFormat_FracMinute() { return utf16<"[.m]">; }
unsigned short const* NumberFormatter::TimeFormat_FracSecond() { return utf16<"[.s]">; }
unsigned short const* NumberFormatter::TimeFormat_ElapsedHours() { return utf16<"[+h]">; }
unsigned short const* NumberFormatter::TimeFormat_ElapsedMinutes() { return utf16<"[+m]">; }
unsigned short const* NumberFormatter::TimeFormat_ElapsedSeconds() { return utf16<"[+s]">; }
unsigned short const* NumberFormatter::TimeFormat_TimeSep() { return utf16<"[TS]">; }
// clang-format on

namespace {

using Format = unsigned short const*;

constexpr int SECONDS_PER_DAY = 86400;
// In days, like the julian values; added before a moment is split up, it turns cutting off at the
// second into rounding.
constexpr double HALF_SECOND = 0.5 / SECONDS_PER_DAY;
/// Nothing beyond this many days, to either side, is a date.
constexpr double DATE_LIMIT = 4026531840.0;

/// The calendar fields of one moment on their way into a text.
struct FieldWriter {
    NumberFormatter& formatter;
    WString& out;
    _SYSTEMTIME fields;

    // The hook runs on the finished fields, and what it leaves in them is what the tokens show.
    FieldWriter(NumberFormatter& owner, double julian, bool useZoneHook, WString& text)
        : formatter(owner)
        , out(text)
    {
        Date(julian).getGMTTime(fields);
        if (useZoneHook)
            formatter.offsetForTimeZone(fields);
    }

    void number(long long value, int digits = 1) { out.appendInteger(value, digits); }
};

struct DateWriter : FieldWriter {
    using FieldWriter::FieldWriter;

    /// A value that is no date has the month 0, which has no name.
    bool hasNames() const { return fields.month >= 1 && fields.month <= 12; }

    void date(unsigned int flags)
    {
        if (hasNames())
            out.append(Date::dateString(fields, flags));
    }
    // `monday` is the id of Monday's name, while `dayOfWeek` counts from Sunday as 0. Adding 6
    // modulo 7 moves Sunday to the end: 0 becomes 6, and Monday's 1 becomes 0.
    void weekDay(unsigned int monday)
    {
        if (hasNames())
            formatter.loadLocalString(monday + (fields.dayOfWeek + 6) % 7, out);
    }
    void weekDayLetters()
    {
        if (hasNames())
            out.append("SuMoTuWeThFrSa", fields.dayOfWeek % 7 * 2, 2);
    }
    void month(unsigned int january)
    {
        if (hasNames())
            formatter.loadLocalString(january + fields.month - 1, out);
    }
    void monthLetter()
    {
        if (hasNames())
            out.append("JFMAMJJASOND", fields.month - 1, 1);
    }
};

struct TimeWriter : FieldWriter {
    // Without its sign, which `minusPending` stands for; stays 0 when the time is too long for the
    // type.
    long long elapsedSeconds = 0;
    /// Whether the elapsed time still needs its "-".
    bool minusPending = false;
    /// After [+h], [+m] or [+s] minutes and seconds are what the total leaves over, not those of the clock.
    bool isElapsed = false;

    using FieldWriter::FieldWriter;

    // Midnight and noon are both 12: (0 + 11) % 12 + 1 is 12, while 13 gives 24 % 12 + 1 = 1.
    void hour12(int digits) { number((fields.hour + 11) % 12 + 1, digits); }
    // Behind [+h], 3725 elapsed seconds leave 62 % 60 = 2 minutes and 5 seconds. An "m" in front
    // of [+h] still shows the clock, as `isElapsed` is not set yet.
    void minute(int digits) { number(isElapsed ? elapsedSeconds / 60 % 60 : fields.minute, digits); }
    void second(int digits) { number(isElapsed ? elapsedSeconds % 60 : fields.second, digits); }
    void halfOfDay(char const* morning, char const* afternoon) { out.append(fields.hour < 12 ? morning : afternoon); }
    // `unit` is given in seconds. The remainder is left to the tokens behind: 5400 seconds give 1
    // for [+h], and a following "mm" gives 30.
    void elapsed(int unit)
    {
        // Only the first elapsed number gets the sign; a second elapsed token in the same format
        // goes without.
        if (minusPending)
            out.append('-');
        minusPending = false;
        isElapsed = true;
        number(elapsedSeconds / unit);
    }

    long long milliseconds() const { return (fields.minute * 60LL + fields.second) * 1000 + fields.milliseconds; }
    /// What stands behind a decimal point.
    void fraction(long long value, int digits)
    {
        // `digits` is the width that `value` was scaled to. Each zero dropped at the end shortens
        // both, so zeros in front stay: 50 with width 3 becomes 5 with width 2, "05".
        for (; digits > 1 && value % 10 == 0; value /= 10)
            --digits;
        number(value, digits);
    }
};

template<typename Writer>
struct Token {
    Format text;
    void (*write)(Writer&);
};

/// Where the format goes on behind `token`; null when it doesn't begin with it.
Format behindToken(Format format, Format token)
{
    // A format that ends early differs from the token at its terminator, so nothing behind it is
    // read.
    for (; *token; ++token, ++format) {
        if (*format != *token)
            return nullptr;
    }
    return format;
}

bool contains(Format format, Format token)
{
    while (*format && !behindToken(format, token))
        ++format;
    return *format;
}

/// The first token that fits is taken, so longer ones stand first. What is no token is text.
template<typename Writer, std::size_t COUNT>
void writeFields(Format format, Token<Writer> const (&tokens)[COUNT], Writer& writer)
{
    // With the date table "ddd" is read as "dd" and then "d": on the 5th that gives "055".
    while (*format) {
        Format behind = nullptr;
        for (Token<Writer> const& token : tokens) {
            if ((behind = behindToken(format, token.text))) {
                token.write(writer);
                break;
            }
        }
        if (!behind)
            writer.out.append(*format);
        format = behind ? behind : format + 1;
    }
}

}

// Returns 0 and leaves `out` as it is for a value that is no date. Otherwise returns 1, even for a
// null format, which writes nothing.
int NumberFormatter::formatDate(Date const& date, unsigned short const* format, WString& out, bool useZoneHook)
{
    // The order matters: with "DD" in front of "DDDD" no full name would ever be written. Quarter
    // and half round up: month 4 gives (4 + 2) / 3 = 2, month 6 gives 11 / 6 = 1 and month 7 gives
    // 2.
    static Token<DateWriter> const tokens[] = {
        {DateFormat_LongDate(), [](DateWriter& w) { w.date(0); }},
        {DateFormat_ShortDate(), [](DateWriter& w) { w.date(1); }},
        {DateFormat_Quarter(), [](DateWriter& w) { w.number((w.fields.month + 2) / 3); }},
        {DateFormat_Half(), [](DateWriter& w) { w.number((w.fields.month + 5) / 6); }},
        {DateFormat_DateSep(), [](DateWriter& w) { w.out.append('/'); }},
        {DateFormat_DayOfWeek(), [](DateWriter& w) { w.weekDay(LOCAL_WEEK_DAYS); }},
        {DateFormat_DayOfWeek_3(), [](DateWriter& w) { w.weekDay(LOCAL_WEEK_DAYS_3); }},
        {DateFormat_DayOfWeek_2(), [](DateWriter& w) { w.weekDayLetters(); }},
        {DateFormat_Day_2(), [](DateWriter& w) { w.number(w.fields.day, 2); }},
        {DateFormat_Day(), [](DateWriter& w) { w.number(w.fields.day); }},
        {DateFormat_MonthName(), [](DateWriter& w) { w.month(LOCAL_MONTHS); }},
        {DateFormat_MonthName_3(), [](DateWriter& w) { w.month(LOCAL_MONTHS_3); }},
        {DateFormat_MonthName_1(), [](DateWriter& w) { w.monthLetter(); }},
        {DateFormat_Month_2(), [](DateWriter& w) { w.number(w.fields.month, 2); }},
        {DateFormat_Month(), [](DateWriter& w) { w.number(w.fields.month); }},
        {DateFormat_Year(), [](DateWriter& w) { w.number(w.fields.year, 4); }},
        {DateFormat_Year_2(), [](DateWriter& w) { w.number(w.fields.year % 100, 2); }},
    };
    // Negated so that a NaN, for which `<=` is false, is turned away as well.
    if (!(std::fabs(date.julian()) <= DATE_LIMIT))
        return 0;
    if (!format)
        return 1;
    // Appending to `out` would change the format while it is being read. The inner call reads a
    // temporary string instead, which lives until that call has returned.
    if (out.holds(format))
        return formatDate(date, WString(format).value(), out, useZoneHook);
    DateWriter writer(*this, date.julian() + HALF_SECOND, useZoneHook, out);
    writeFields(format, tokens, writer);
    return 1;
}

int NumberFormatter::formatTime(Date const& date, unsigned short const* format, WString& out, bool useZoneHook)
{
    return formatTime(date, 0.0, format, out, useZoneHook);
}

// `date` supplies the clock, and `elapsedDays`, which may be negative, the elapsed tokens; neither
// is derived from the other. Unlike formatDate() this checks no range and returns 1 in each case.
int NumberFormatter::formatTime(Date const& date, double elapsedDays, unsigned short const* format, WString& out, bool useZoneHook)
{
    // Longer tokens come first here too. "[.h]" splits the 3600000 milliseconds of an hour into
    // 100000 parts, hence / 36 and five digits: a quarter of an hour is 900000 / 36 = 25000,
    // written as "25". "[.m]" has 10000 parts to the minute. Both are cut off, not rounded.
    static Token<TimeWriter> const tokens[] = {
        {TimeFormat_ElapsedHours(), [](TimeWriter& w) { w.elapsed(3600); }},
        {TimeFormat_ElapsedMinutes(), [](TimeWriter& w) { w.elapsed(60); }},
        {TimeFormat_ElapsedSeconds(), [](TimeWriter& w) { w.elapsed(1); }},
        {TimeFormat_FracHour(), [](TimeWriter& w) { w.fraction(w.milliseconds() / 36, 5); }},
        {TimeFormat_FracMinute(), [](TimeWriter& w) { w.fraction(w.milliseconds() % 60000 / 6, 4); }},
        {TimeFormat_FracSecond(), [](TimeWriter& w) { w.fraction(w.fields.milliseconds, 3); }},
        {TimeFormat_TimeSep(), [](TimeWriter& w) { w.out.append(':'); }},
        {TimeFormat_Hour24_2(), [](TimeWriter& w) { w.number(w.fields.hour, 2); }},
        {TimeFormat_Hour24(), [](TimeWriter& w) { w.number(w.fields.hour); }},
        {TimeFormat_Hour12_2(), [](TimeWriter& w) { w.hour12(2); }},
        {TimeFormat_Hour12(), [](TimeWriter& w) { w.hour12(1); }},
        {TimeFormat_Minute_2(), [](TimeWriter& w) { w.minute(2); }},
        {TimeFormat_Minute(), [](TimeWriter& w) { w.minute(1); }},
        {TimeFormat_Second_2(), [](TimeWriter& w) { w.second(2); }},
        {TimeFormat_Second(), [](TimeWriter& w) { w.second(1); }},
        {TimeFormat_AMPM_Upper(), [](TimeWriter& w) { w.halfOfDay("AM", "PM"); }},
        {TimeFormat_AP_Upper(), [](TimeWriter& w) { w.halfOfDay("A", "P"); }},
        {TimeFormat_AMPM_Lower(), [](TimeWriter& w) { w.halfOfDay("am", "pm"); }},
        {TimeFormat_AP_Lower(), [](TimeWriter& w) { w.halfOfDay("a", "p"); }},
    };
    if (!format)
        return 1;
    if (out.holds(format))
        return formatTime(date, elapsedDays, WString(format).value(), out, useZoneHook);
    // Times are rounded to the second, but not where its fractions are shown.
    bool const exact
        = contains(format, TimeFormat_FracHour()) || contains(format, TimeFormat_FracMinute()) || contains(format, TimeFormat_FracSecond());
    TimeWriter writer(*this, date.julian() + (exact ? 0 : HALF_SECOND), useZoneHook, out);
    // The cast below cuts off, so half a unit is added first: half a second, or half a millisecond
    // where fractions are shown, which still lets 89.9999999 count as 90.
    double const seconds = std::fabs(elapsedDays) * SECONDS_PER_DAY + (exact ? 0.0005 : 0.5);
    // From 2^63 on the value doesn't fit a long long, and the cast would be undefined. A NaN fails
    // this comparison too.
    if (seconds < 0x1p63)
        writer.elapsedSeconds = static_cast<long long>(seconds);
    // Decided after rounding, so that -0.3 seconds read "0" and not "-0".
    writer.minusPending = elapsedDays < 0 && writer.elapsedSeconds > 0;
    writeFields(format, tokens, writer);
    return 1;
}

// Changes nothing, so with this body `useZoneHook` has no effect on the text.
void NumberFormatter::offsetForTimeZone(_SYSTEMTIME&) { }

// The ids of a group run on without gaps, since callers add a day or month to the first one. An
// unknown id leaves `out` as it was.
bool NumberFormatter::loadLocalString(unsigned int id, WString& out)
{
    static constexpr struct {
        unsigned int first;
        char const* texts[12];
    } GROUPS[] = {
        {LOCAL_WEEK_DAYS, {"Monday", "Tuesday", "Wednesday", "Thursday", "Friday", "Saturday", "Sunday"}},
        {LOCAL_WEEK_DAYS_3, {"Mon", "Tue", "Wed", "Thu", "Fri", "Sat", "Sun"}},
        {LOCAL_MONTHS,
            {"January", "February", "March", "April", "May", "June", "July", "August", "September", "October", "November", "December"}},
        {LOCAL_MONTHS_3, {"Jan", "Feb", "Mar", "Apr", "May", "Jun", "Jul", "Aug", "Sep", "Oct", "Nov", "Dec"}},
        {LOCAL_TRUE, {"True"}},
        {LOCAL_FALSE, {"False"}},
    };
    for (auto const& group : GROUPS) {
        // For an id before the first the difference wraps around and is far too big.
        unsigned int const index = id - group.first;
        // Entries behind the last name of a shorter group are null. An id that falls on one, such
        // as the first week day plus 7, is left for the groups that follow.
        if (index < std::size(group.texts) && group.texts[index]) {
            out.append(group.texts[index]);
            return true;
        }
    }
    return false;
}

}
