/*
 * Feeds numbers, dates and times to the formatter together with a format and compares the text
 * that comes out. The helpers start from an empty text, demand the result 1 and hand the text back
 * as UTF-16. Tests that look at the result 0, at appending or at overridden hooks call the
 * formatter themselves. The formatter appends to the text it is given, so a fresh text is what
 * makes a row's expectation the whole output. The helpers also make a new formatter per call, so
 * rows share no state.
 */
#include "rq_core/util/NumberFormatter.h"

#include "rq_core/util/Date.h"
#include "util/Texts.h"

#include <gtest/gtest.h>

#include <cfloat>
#include <cmath>
#include <random>

using qel::Date;
using qel::NumberFormatter;
using qel::WString;

namespace {

// A null format may be passed too. A wrong result is reported without ending the test, so the text
// is still compared afterwards.
std::u16string number(double value, char16_t const* format, bool writeMinus = true)
{
    WString text;
    EXPECT_EQ(NumberFormatter().formatNumber(value, units(format), writeMinus, text), 1);
    return textOf(text);
}

struct NumberCase {
    double value;
    char16_t const* format;
    // The pointers are borrowed. A row may take one from a temporary string, because that string
    // lives until the expectNumbers() call around it has ended.
    char16_t const* text;
};

// COUNT is deduced from the braces at the call, so a row can be added without a number to keep in
// step.
template<std::size_t COUNT>
void expectNumbers(NumberCase const (&cases)[COUNT])
{
    for (NumberCase const& c : cases)
        EXPECT_EQ(number(c.value, c.format), c.text) << c.value << " as " << WString(units(c.format)).toString().value();
}

}

TEST(NumberFormatter, WritesDecimals)
{
    // Rounding goes by the decimal digits and not by the binary value: 0.995 is stored slightly
    // below that, yet gives 1.00. The minus stands directly before the digits, behind a leading
    // "$", and stays when the digits round to zero. Infinity and NaN replace the whole format, its
    // unit or percent sign included.
    expectNumbers({
        {1234.567, u"0.00", u"1234.57"},
        {0.995, u"0.00", u"1.00"},
        {99.999, u"0.00", u"100.00"},
        {0.6, u"0", u"1"},
        {0.05, u"0.0", u"0.1"},
        {0.04, u"0.0", u"0.0"},
        {0.001, u"0.0", u"0.0"},
        {1.29999999, u"0.00000000", u"1.29999999"},
        {7, u"000", u"007"},
        {0.5, u"#.##", u".5"},
        {12.5, u".00", u"12.50"},
        {1.2304, u"0.###", u"1.23"},
        {12.3, u"??.??", u"12.3 "},
        {5, u"??0.0?", u"  5.0 "},
        {5, u"0.", u"5"},
        {1.5, u"0.0#0", u"1.500"},
        {0.5, u"0%", u"50%"},
        {-1234.5, u"$#,##0.00", u"$-1,234.50"},
        {-0.001, u"0.00", u"-0.00"},
        {1e20, u"0", u"100000000000000000000"},
        {12.5, u"0.0@", u"12.5"},
        {HUGE_VAL, u"0.00 km", u"Infinity"},
        {-HUGE_VAL, u"0", u"-Infinity"},
        {NAN, u"0%", u"NaN"},
    });
    // Without writeMinus the magnitude is written, for infinity too.
    EXPECT_EQ(number(-2, u"0", false), u"2");
    EXPECT_EQ(number(-HUGE_VAL, u"0", false), u"Infinity");
}

// The point goes when no place behind it writes something: 0.004 is "0" as "0.##", but "0.0 " as
// "#,##0.0?", where the "?" leaves its space. Text around the places stays even if no digit is
// written, as in "%" for "#%". With an exponent the zero is written although the format has just
// "#".
TEST(NumberFormatter, ShowsZerosOnlyWhereTheFormatHasThem)
{
    // Each row was checked with a spreadsheet program.
    expectNumbers({
        {0, u"-??", u"-  "}, // the third section of an accounting format
        {0, u"$ -?? €", u"$ -   €"},
        {0, u"#,###", u""},
        {0, u"#.##", u""},
        {0, u".00", u".00"},
        {0, u"#%", u"%"},
        {0.004, u"0.##", u"0"},
        {0.004, u"#.##", u""},
        {0.004, u"#,##0.0?", u"0.0 "},
        {0.00001, u"0.##0", u"0.000"},
        {0.005, u"0.##", u"0.01"},
        {0, u"#.##E0", u"0E+0"},
    });
}

// The distances between commas give the group sizes, and the leftmost one repeats: "#,##,##0"
// splits 123456789 into 789, then 56, 34 and 12. A comma with no digit place to its right before
// the point or the end is plain text, so 12345 as "0," keeps it at the end.
TEST(NumberFormatter, GroupsDigits)
{
    expectNumbers({
        {1234567.891, u"#,##0", u"1,234,568"},
        {1234567.891, u"###,##0", u"1,234,568"},
        {123, u"#,##0", u"123"},
        {12345.67, u"#,##0%", u"1,234,567%"},
        {123456789, u"#,##,##0", u"12,34,56,789"},
        {5, u"0,000", u"0005"}, // the "," follows no digit of the value
        {12345, u"0,000", u"12,345"},
        {12345, u"0,", u"12345,"},
        {12345, u"#,.0", u"12345,.0"},
    });
}

TEST(NumberFormatter, WritesExponents)
{
    expectNumbers({
        {12345.678, u"0.00E00", u"1.23E+04"},
        {0.000123, u"0.00e00", u"1.23e-04"},
        {9.9999, u"0.0E00", u"1.0E+01"},
        {12345, u"##0.0E0", u"123.5E+2"},
        {0, u"##0.0E0", u"0.0E+0"},
        {12345, u"0.00E+00", u"1.23E++04"}, // formats are to leave out the sign
        {5, u"0E00", u"0E05"},              // no decimals, no exponent
        {1e-300, u"0.0E00", u"1.0E-300"},
    });
}

// The places behind the slash limit the denominator, while a number there fixes it and is not
// reduced: 0.25 as "?/8" is 2/8. For 0.97 in eighths, 7.76 rounds to 8, and 8/8 is carried into
// the whole part as "1 ". Without a whole part the fraction is improper, as in 13/4.
TEST(NumberFormatter, WritesFractions)
{
    expectNumbers({
        {3.25, u"# ?/?", u"3 1/4"}, {-3.25, u"# ?/?", u"-3 1/4"}, {5, u"# ?/?", u"5 "}, {5, u"#,##0 ?/?", u"5 "}, {0.01, u"# ?/?", u"0 "},
        {0.333, u"# ?/8", u" 3/8"}, {0.333, u"0 ?/8", u"0 3/8"}, {0.97, u"0 ?/8", u"1 "},
        {(0.1 + 0.7) * 10, u"# ?/?", u"8 "}, // 7.999999999999999
        {0.29, u"# ?\?/??", u" 20/69"}, {2.7182818, u"# ??\?/???", u"2 385/536"}, {3.25, u"?/?", u"13/4"}, {3, u"?/?", u"3/1"},
        {0.25, u"?/8", u"2/8"}, {1e300, u"?/?", (u"1" + std::u16string(300, u'0')).c_str()},
        {0.5, u"# ?/1234567890123", u" 61728395/123456789"}, // nine digits of a denominator count
    });
}

// Points, commas, slashes, an "E" and digits have a meaning only in their place within a number.
// The E of "EUR" has no digit places behind it, the slash of "km/h" has none around it, and the 2
// of "m2" comes after the fraction has ended.
TEST(NumberFormatter, LeavesUnitsAlone)
{
    expectNumbers({
        {12345.678, u"0.00 EUR", u"12345.68 EUR"},
        {12.34, u"0.00 km/h", u"12.34 km/h"},
        {12.34, u"Fr. 0.00", u"Fr. 12.34"},
        {1234.5, u"Total, #,##0.0 Std.", u"Total, 1,234.5 Std."},
        {3.5, u"# ?/? m2", u"3 1/2 m2"},
    });
}

// The bracketed names count when they are the entire format; other brackets are text around the
// places, so "[0]" gives "[5]". The general format goes over to an exponent between 99999999999
// and 1e12, and below 1e-9. For truth values, anything but zero in these rows is true.
TEST(NumberFormatter, KnowsWholeFormats)
{
    expectNumbers({
        {0, u"[General]", u"0"},
        {-12.5, u"[General]", u"-12.5"},
        {1e-9, u"[General]", u"0.000000001"},
        {1.5e-10, u"[General]", u"1.5E-10"},
        {99999999999, u"[General]", u"99999999999"},
        {1e12, u"[General]", u"1E+12"},
        {2, u"[Boolean]", u"True"},
        {0, u"[Boolean]", u"False"},
        {5, u"", u""},
        {5, u"[0]", u"[5]"},
    });
    // A null format writes nothing, just as an empty one does.
    EXPECT_EQ(number(5, nullptr), u"");
    WString text("kept");
    // For these formats the result is 0 and nothing is written. The "kept5" below proves both that
    // they left the text alone and that a later call appends.
    for (auto const* format : {NumberFormatter::NumFormat_Scientific_Upper(), NumberFormatter::NumFormat_Scientific_Lower(),
             NumberFormatter::NumFormat_LeftBar(), NumberFormatter::NumFormat_CenterBar(), NumberFormatter::NumFormat_RightBar()})
        EXPECT_EQ(NumberFormatter().formatNumber(5, format, true, text), 0);
    NumberFormatter().formatNumber(5, NumberFormatter::NumFormat_General(), true, text);
    EXPECT_EQ(textOf(text), u"kept5");
}

TEST(NumberFormatter, TakesAnyFormat)
{
    // Places far beyond the digits of a double must be filled with zeros, not cut to some buffer
    // size.
    EXPECT_EQ(number(0.5, (u"0." + std::u16string(1000, u'0')).c_str()), u"0.5" + std::u16string(999, u'0'));
    // The 1000 places before the point take 12 and 998 zeros, so the exponent has to make up for
    // them with -998.
    EXPECT_EQ(number(12, (std::u16string(1000, u'0') + u".0E0").c_str()), u"12" + std::u16string(998, u'0') + u".0E-998");

    char16_t const characters[] = u"00##??.,,%/E+-e@$ 189";
    double const values[] = {0, 0.97, -1.5, 12345.678, 1e15, -DBL_MAX, DBL_TRUE_MIN, HUGE_VAL, NAN};
    // The fixed seed repeats the same formats in each run, so a failure can be found again.
    std::mt19937 random(1);
    // The texts are not compared here: a format made at random must merely be finished with the
    // result 1.
    for (int i = 0; i < 20000; ++i) {
        std::u16string format(random() % 12, u' ');
        // The last element of the array is the terminating zero. Picking it would end the format
        // early, hence the size less one.
        for (char16_t& c : format)
            c = characters[random() % (std::size(characters) - 1)];
        number(values[random() % std::size(values)], format.c_str());
    }
}

// The number of decimals is an upper limit, since trailing zeros are dropped: 1.10 with three is
// 1.1. Small values keep significant digits instead, so 0.000123 with two is 0.00012, until they
// are so small that 0 is left. A "%" is a mere suffix here and multiplies nothing. A value rounded
// to zero loses its minus.
TEST(NumberFormatter, WritesPlainDecimalNumbers)
{
    struct {
        double value;
        // May be null for no suffix.
        char16_t const* suffix;
        int decimals;
        char16_t const* text;
    } const cases[] = {
        {3.14159, nullptr, 2, u"3.14"},
        {2.5, u"%", 0, u"3%"},
        {0.000123, nullptr, 2, u"0.00012"},
        {-0.5, nullptr, 2, u"-0.5"},
        {1.10, nullptr, 3, u"1.1"},
        {1.05, u" cm", 20, u"1.05 cm"},
        {-0.4, nullptr, -1, u"0"},
        {1e-12, nullptr, 3, u"0"},
        {-1e18, u"%", 2, u"-1000000000000000000%"},
    };
    for (auto const& c : cases) {
        WString text;
        EXPECT_EQ(NumberFormatter().formatDecimalNumber(c.value, units(c.suffix), c.decimals, text), 1);
        EXPECT_EQ(textOf(text), c.text);
    }
}

// The position is the index of the first digit to be cut off. In "1239" the 9 at 3 raises 123 to
// 124 and turns into 0. When nothing is raised the cut digits stay, as in "1234", so a caller must
// not read past the position. Positions outside the digits change nothing.
TEST(NumberFormatter, RoundsDigitsInPlace)
{
    struct {
        char const* digits;
        int position;
        char const* rounded;
        // True when the carry ran out at the front: 9996 becomes 1000 in the same four characters,
        // so the caller has to raise the exponent by one.
        bool grown;
    } const cases[] = {
        {"1239", 3, "1240", false},
        {"1995", 3, "2000", false},
        {"9996", 3, "1000", true},
        {"7123", 0, "1000", true},
        {"1234", 3, "1234", false},
        {"9999", 4, "9999", false},
        {"9999", -1, "9999", false},
    };
    for (auto const& c : cases) {
        std::string digits = c.digits;
        EXPECT_EQ(NumberFormatter::roundValue(digits.data(), 4, c.position), c.grown) << c.digits;
        EXPECT_EQ(digits, c.rounded);
    }
    // The literal is split because "\07" would be one octal escape. The 7 lies behind the zero
    // character.
    char digits[] = "10200\0"
                    "7";
    // The search ends at the zero character, so the 7 is not found and the 2 at index 2 is the
    // last digit other than 0.
    EXPECT_EQ(NumberFormatter::lastSignificantDigit(digits, 7), 2);
    EXPECT_EQ(NumberFormatter::lastSignificantDigit(digits, 2), 0);
    // Zeros alone give 0 as well, the same answer as for a digit at index 0.
    EXPECT_EQ(NumberFormatter::lastSignificantDigit(digits + 3, 2), 0);
}

namespace {

// Day, month, minute and second have one digit, which tells padded places from plain ones.
Date const TUESDAY(2024, 3, 5, 14, 7, 9, 0);

// The last argument asks for the time zone hook; the expected texts show that the base class
// shifts nothing.
std::u16string date(Date const& value, char16_t const* format)
{
    WString text;
    EXPECT_EQ(NumberFormatter().formatDate(value, units(format), text, true), 1);
    return textOf(text);
}

// The elapsed days feed places such as "[+h]", the date feeds the clock's.
std::u16string time(Date const& value, double elapsedDays, char16_t const* format)
{
    WString text;
    EXPECT_EQ(NumberFormatter().formatTime(value, elapsedDays, units(format), text, true), 1);
    return textOf(text);
}

}

// Small letters give numbers, capitals give names. Brackets that are not known are copied, even
// when unclosed. The time is rounded to the second before the date is taken, so half a second
// before midnight on 31 December is already 1 January.
TEST(NumberFormatter, WritesDates)
{
    struct {
        Date date;
        char16_t const* format;
        char16_t const* text;
    } const cases[] = {
        {TUESDAY, u"dd/mm/yyyy", u"05/03/2024"}, {TUESDAY, u"d.m.yy", u"5.3.24"}, {TUESDAY, u"DDDD, MMMM d", u"Tuesday, March 5"},
        {TUESDAY, u"DDD MMM yy", u"Tue Mar 24"}, {TUESDAY, u"DD D M MM yyy y", u"Tu D M MM 24y y"},
        {TUESDAY, u"[Quarter][DS][Half]", u"1/1"}, {TUESDAY, u"[LongDate]|[ShortDate]", u"Tue, Mar 5, 2024|3/5/2024"},
        {TUESDAY, u"[XY][", u"[XY]["}, {TUESDAY, nullptr, u""},
        {Date(2023, 12, 31, 23, 59, 59, 500), u"DDDD d MMMM yyyy", u"Monday 1 January 2024"},
        {Date(2024, 7, 7, 0, 0, 0, 0), u"DDDD DD [Quarter] [Half]", u"Sunday Su 3 2"},
        {Date(1582, 10, 10, 0, 0, 0, 0), u"DDDD DDD DD MMMM MMM M [LongDate]dm", u"      00"}, // that day never was
    };
    for (auto const& c : cases)
        EXPECT_EQ(date(c.date, c.format), c.text);
    WString text;
    // Such day numbers give no date: the result is 0 and the text stays as it was.
    for (double const julian : {5e9, -5e9, double(NAN)})
        EXPECT_EQ(NumberFormatter().formatDate(Date(julian), units(u"yyyy"), text, false), 0);
    EXPECT_EQ(text.length(), 0);
}

// The "h" counts to 12, so both midnight and noon are 12, and the marker copies the case and
// length found in the format. Fractions are cut, not rounded: 15 minutes and 30.05 seconds are
// 0.258347 of an hour, written as 25834.
TEST(NumberFormatter, WritesTimes)
{
    struct {
        Date date;
        char16_t const* format;
        char16_t const* text;
    } const cases[] = {
        {TUESDAY, u"h:mm AM", u"2:07 PM"},
        {TUESDAY, u"HH[TS]mm[TS]ss", u"14:07:09"},
        {TUESDAY, u"hh H m s am a A", u"02 14 7 9 pm p P"},
        {Date(2024, 3, 5, 0, 30, 0, 0), u"h a", u"12 a"},
        {Date(2024, 3, 5, 12, 0, 0, 0), u"hh AM", u"12 PM"},
        {Date(2024, 3, 5, 23, 59, 59, 700), u"H:mm:ss", u"0:00:00"},
        {Date(2024, 3, 5, 23, 59, 59, 700), u"H:mm:ss.[.s]", u"23:59:59.7"}, // not rounded beside its fraction
        {TUESDAY, u"ss.[.s]", u"09.0"},
        {Date(2024, 3, 5, 14, 15, 30, 50), u"H.[.h] m.[.m] s.[.s]", u"14.25834 15.5008 30.05"},
        {TUESDAY, u"[.x][+", u"[.x][+"},
        {Date(NAN), u"H:mm", u"0:00"},
    };
    for (auto const& c : cases)
        EXPECT_EQ(time(c.date, 0, c.format), c.text);
}

// Totals are rounded to the second first: -1.4999999 days are 129599.99 seconds, hence 36:00:00.
// The minus comes with the first total alone and is dropped for zero. Beside a fraction the second
// is cut instead, so 1.6 gives 1. A total of 8.64e19 seconds, which no 64-bit integer holds, gives
// 0.
TEST(NumberFormatter, WritesElapsedTime)
{
    struct {
        double days;
        char16_t const* format;
        char16_t const* text;
    } const cases[] = {
        {1.5, u"[+h]:mm", u"36:00"},
        {0.0625, u"[+m] [+s]", u"90 5400"},
        {0.0625, u"m [+h]:mm:ss H", u"7 1:30:00 14"}, // the clock's until a total was written; hours always
        {-1.4999999, u"[+h]:mm:ss [+m]", u"-36:00:00 2160"},
        {-0.4 / 86400, u"[+s]", u"0"},
        {1.6 / 86400, u"[+s]", u"2"},
        {1.6 / 86400, u"[+s].[.s]", u"1.0"},
        {1e12, u"[+s]", u"86400000000000000"},
        {1e15, u"[+s]", u"0"},
        {-HUGE_VAL, u"[+h]", u"0"},
        {NAN, u"[+h]", u"0"},
    };
    for (auto const& c : cases)
        EXPECT_EQ(time(TUESDAY, c.days, c.format), c.text) << c.days;
}

TEST(NumberFormatter, SpeaksTheLanguageOfASubclass)
{
    class French : public NumberFormatter {
        bool loadLocalString(unsigned int id, WString& out) override
        {
            // Months count from 0, so 2 is March. Refusing the weekday leaves its place empty,
            // which is why the expected text starts with a space.
            if (id != LOCAL_MONTHS + 2 && id != LOCAL_TRUE)
                return false;
            out.append(id == LOCAL_TRUE ? "vrai" : "mars");
            return true;
        }
        void offsetForTimeZone(_SYSTEMTIME& fields) override { fields.hour = static_cast<unsigned short>(fields.hour + 1); }
    } french;
    WString text;
    french.formatDate(TUESDAY, units(u"DDDD d MMMM, "), text, true);
    french.formatTime(TUESDAY, units(u"H:mm "), text, true);
    // With false the hook is not asked, so this hour stays 14 where the call before gave 15.
    french.formatTime(TUESDAY, units(u"H:mm "), text, false);
    french.formatNumber(1, NumberFormatter::NumFormat_Boolean(), true, text);
    EXPECT_EQ(textOf(text), u" 5 mars, 15:07 14:07 vrai");
}

// The format or suffix lies in the very text that is appended to. Growing that text may move its
// characters, so the formatter must not go on reading from the old place.
TEST(NumberFormatter, WritesBehindItsOwnFormat)
{
    Date const date(2024, 7, 14, 13, 5, 9);
    struct {
        // Lambdas without captures convert to this plain pointer, so formatter, date and text have
        // to come as arguments.
        void (*write)(NumberFormatter& formatter, Date const& date, WString& text);
        char const* format;
        char const* written;
    } const cases[] = {
        {[](NumberFormatter& f, Date const&, WString& text) { f.formatNumber(5, text.value(), true, text); }, "# apples a day",
            "5 apples a day"},
        {[](NumberFormatter& f, Date const&, WString& text) { f.formatDecimalNumber(5, text.value(), 0, text); }, " apples a day",
            "5 apples a day"},
        {[](NumberFormatter& f, Date const& d, WString& text) { f.formatDate(d, text.value(), text, false); }, "yyyy-mm-dd", "2024-07-14"},
        {[](NumberFormatter& f, Date const& d, WString& text) { f.formatTime(d, text.value(), text, false); }, "HH:mm:ss -", "13:05:09 -"},
    };
    for (auto const& c : cases) {
        NumberFormatter formatter;
        WString text(c.format);
        c.write(formatter, date, text);
        EXPECT_EQ(textOf(text), textOf(WString(c.format).append(c.written)));
    }
}
