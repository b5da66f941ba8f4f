#pragma once

#include "rq_core/iface/SharedRecords.h"
#include "rq_core/util/WString.h"

namespace qel {

class Date;

/// Writes numbers, dates and times as a spreadsheet format says, behind what `out` already holds.
///
///     #include "rq_core/util/Date.h"
///     #include "rq_core/util/Utf16Literal.h"
///
///     WString out;
///     NumberFormatter().formatNumber(1234.5, utf16<"#,##0.00">, true, out); // 1,234.50
///
///     _SYSTEMTIME local;
///     Date().getLocalTime(local); // formatDate() alone writes the day in UTC
///     Date const today(Date::systemTimeToJulian(local));
///     NumberFormatter().formatDate(today, utf16<" d MMM yyyy">, out, false); // 1,234.50 24 Dec 2026
///
/// It takes one section of a format, without conditions, colours, quotes, escapes, "_" and "*". For exponents the format is "0.00E00",
/// which gives 1.23E+03: with "0.00E+00" the result has two signs. Commas behind the last digit don't divide the number.
///
/// Date and time are two calls, since "m" is the month in one and the minute in the other. A spreadsheet's "dddd, d mmm yyyy hh:mm" is
/// "DDDD, d MMM yyyy " for formatDate() and "HH:mm" for formatTime(). Names of days and months have capitals, and so have hours unless
/// there is an "AM/PM", which becomes "AM". The rest is small. "[h]" becomes "[+h]", which shows the `elapsedDays` of formatTime().
///
/// For another language or time zone override loadLocalString() and offsetForTimeZone(); numbers keep their point and commas. Several
/// threads may share a formatter.
class NumberFormatter {
public:
    // Parts of formats for formatNumber().
    static unsigned short const NumFormat_ZeroDigit;     // 0 a digit
    static unsigned short const NumFormat_SigDigit;      // # a digit, if there is one
    static unsigned short const NumFormat_SigDigitSpace; // ? a digit or a blank
    static unsigned short const NumFormat_Decimal;       // .
    static unsigned short const NumFormat_Grouping;      // , the digits behind it make a group: "#,##0"
    static unsigned short const NumFormat_Percent;       // %
    static unsigned short const NumFormat_Currency;      // $
    static unsigned short const NumFormat_Text;          // @ nothing
    static unsigned short const NumFormat_Fraction;      // /

    // Whole formats for formatNumber(). It knows only the first two and returns 0 for the others.
    static unsigned short const* NumFormat_General();          // [General]
    static unsigned short const* NumFormat_Boolean();          // [Boolean]
    static unsigned short const* NumFormat_Scientific_Upper(); // [E-]
    static unsigned short const* NumFormat_Scientific_Lower(); // [e-]
    static unsigned short const* NumFormat_LeftBar();          // [LeftBar]
    static unsigned short const* NumFormat_CenterBar();        // [CenterBar]
    static unsigned short const* NumFormat_RightBar();         // [RightBar]

    // Parts of formats for formatDate().
    static unsigned short const* DateFormat_Day();         // d
    static unsigned short const* DateFormat_Day_2();       // dd
    static unsigned short const* DateFormat_DayOfWeek();   // DDDD
    static unsigned short const* DateFormat_DayOfWeek_3(); // DDD
    static unsigned short const* DateFormat_DayOfWeek_2(); // DD
    static unsigned short const* DateFormat_Month();       // m
    static unsigned short const* DateFormat_Month_2();     // mm
    static unsigned short const* DateFormat_MonthName();   // MMMM
    static unsigned short const* DateFormat_MonthName_3(); // MMM
    static unsigned short const* DateFormat_MonthName_1(); // M the first letter, in spreadsheets "mmmmm"
    static unsigned short const* DateFormat_Year();        // yyyy
    static unsigned short const* DateFormat_Year_2();      // yy
    static unsigned short const* DateFormat_LongDate();    // [LongDate]
    static unsigned short const* DateFormat_ShortDate();   // [ShortDate]
    static unsigned short const* DateFormat_Quarter();     // [Quarter]
    static unsigned short const* DateFormat_Half();        // [Half]
    static unsigned short const* DateFormat_DateSep();     // [DS]

    // Parts of formats for formatTime().
    static unsigned short const* TimeFormat_Hour24();         // H
    static unsigned short const* TimeFormat_Hour24_2();       // HH
    static unsigned short const* TimeFormat_Hour12();         // h
    static unsigned short const* TimeFormat_Hour12_2();       // hh
    static unsigned short const* TimeFormat_Minute();         // m
    static unsigned short const* TimeFormat_Minute_2();       // mm
    static unsigned short const* TimeFormat_Second();         // s
    static unsigned short const* TimeFormat_Second_2();       // ss
    static unsigned short const* TimeFormat_AMPM_Upper();     // AM
    static unsigned short const* TimeFormat_AP_Upper();       // A
    static unsigned short const* TimeFormat_AMPM_Lower();     // am
    static unsigned short const* TimeFormat_AP_Lower();       // a
    static unsigned short const* TimeFormat_FracHour();       // [.h] the digits behind the point, as below
    static unsigned short const* TimeFormat_FracMinute();     // [.m]
    static unsigned short const* TimeFormat_FracSecond();     // [.s] "ss.[.s]" gives 09.25
    static unsigned short const* TimeFormat_ElapsedHours();   // [+h] "[+h]:mm" gives 36:00 for a day and a half
    static unsigned short const* TimeFormat_ElapsedMinutes(); // [+m]
    static unsigned short const* TimeFormat_ElapsedSeconds(); // [+s]
    static unsigned short const* TimeFormat_TimeSep();        // [TS]

    /// What loadLocalString() is asked for. The first names are those of Monday and January; the others have the numbers after them.
    enum : unsigned int {
        LOCAL_WEEK_DAYS = 65736,
        LOCAL_WEEK_DAYS_3 = 65743,
        LOCAL_MONTHS = 65756,
        LOCAL_MONTHS_3 = 65776,
        LOCAL_TRUE = 65799,
        LOCAL_FALSE = 65800,
    };

    virtual ~NumberFormatter() = default;

    /// Returns 1, or 0 with nothing written for a whole format that it doesn't know. Without `writeMinus` a negative number loses its
    /// sign.
    virtual int formatNumber(double value, unsigned short const* format, bool writeMinus, WString& out);
    /// At most `decimals` digits behind the point; a number near 0 gets more, so that as many of its digits show. `suffix` may be
    /// null. Returns 1.
    virtual int formatDecimalNumber(double value, unsigned short const* suffix, int decimals, WString& out);
    /// The date in UTC. Returns 1, or 0 with nothing written for a date out of range. The -1.0 that stands for no date is in range: ask for
    /// it before. With `useZoneHook` offsetForTimeZone() is called first.
    virtual int formatDate(Date const& date, unsigned short const* format, WString& out, bool useZoneHook);
    /// The time in UTC. Returns 1.
    virtual int formatTime(Date const& date, unsigned short const* format, WString& out, bool useZoneHook);
    /// As above. `elapsedDays` is what [+h], [+m] and [+s] show.
    virtual int formatTime(Date const& date, double elapsedDays, unsigned short const* format, WString& out, bool useZoneHook);
    /// For subclasses: moves the calendar fields to another time zone. Does nothing here.
    virtual void offsetForTimeZone(_SYSTEMTIME& fields);
    /// Appends the English text for one of the LOCAL_ numbers; false for any other number.
    virtual bool loadLocalString(unsigned int id, WString& out);

    /// Rounds decimal digits at `position`. True when a carry put a new "1" in front; the last digit is then gone.
    static bool roundValue(char* digits, int length, int position);
    /// The place of the last digit that isn't "0", or 0.
    static int lastSignificantDigit(char* digits, int length);
    /// The fraction behind the point of `value`, with a denominator of `placeholders` digits at most. 0/0 when there is none to show.
    static void calculateFraction(double value, int placeholders, int* numerator, int* denominator);
};

}
