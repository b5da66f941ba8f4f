#include "rq_core/util/NumberFormatter.h"

#include "rq_core/util/CharTypes.h"
#include "rq_core/util/Utf16Literal.h"
#include "rq_core/util/digits.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace qel {

constinit unsigned short const NumberFormatter::NumFormat_ZeroDigit = '0';
constinit unsigned short const NumberFormatter::NumFormat_SigDigit = '#';
constinit unsigned short const NumberFormatter::NumFormat_SigDigitSpace = '?';
constinit unsigned short const NumberFormatter::NumFormat_Decimal = '.';
constinit unsigned short const NumberFormatter::NumFormat_Grouping = ',';
constinit unsigned short const NumberFormatter::NumFormat_Percent = '%';
constinit unsigned short const NumberFormatter::NumFormat_Currency = '$';
constinit unsigned short const NumberFormatter::NumFormat_Text = '@';
constinit unsigned short const NumberFormatter::NumFormat_Fraction = '/';

// clang-format off
unsigned short const* NumberFormatter::NumFormat_General() { return utf16<"[General]">; }
unsigned short const* NumberFormatter::NumFormat_Boolean() { return utf16<"[Boolean]">; }
unsigned short const* NumberFormatter::NumFormat_Scientific_Upper() { return utf16<"[E-]">; }
unsigned short const* NumberFormatter::NumFormat_Scientific_Lower() { return utf16<"[e-]">; }
unsigned short const* NumberFormatter::NumFormat_LeftBar() { return utf16<"[LeftBar]">; }
unsigned short const* NumberFormatter::NumFormat_CenterBar() { return utf16<"[CenterBar]">; }
unsigned short const* NumberFormatter::NumFormat_RightBar() { return utf16<"[RightBar]">; }
// clang-format on

namespace {

using Format = unsigned short const*;

/// "[General]" shows 0 and what lies between these as it is, everything else with an exponent.
constexpr double LEAST_PLAIN = 1e-9;
constexpr double PLAIN_LIMIT = 1e11;

constexpr int MOST_FIXED_DENOMINATOR_DIGITS = 9;

bool isPlace(unsigned short c)
{
    return c == '0' || c == '#' || c == '?';
}

/// A "." or "," that touches no place of the number is text, as in "Fr. 0.00".
bool touchesPlace(Format format, int at)
{
    return isPlace(format[at + 1]) || (at > 0 && isPlace(format[at - 1]));
}

/// The part of a format like "# ??/??" from the numerator's places to the end of the denominator's.
struct FractionField {
    int begin = -1;
    int end = -1;
    int denominatorPlaces = 0;
    /// 0 when any denominator will do.
    int fixedDenominator = 0;

    /// Around the last slash, if it has places on both sides: "km/h" is a unit.
    explicit FractionField(AbstractString<unsigned short> const& format)
    {
        Format const text = format.value();
        int slash = format.length() - 1;
        while (slash > 0 && text[slash] != '/')
            --slash;
        if (slash <= 0 || !isPlace(text[slash - 1]) || !(isPlace(text[slash + 1]) || isDigit(text[slash + 1])))
            return;
        for (begin = slash - 1; begin > 0 && isPlace(text[begin - 1]);)
            --begin;
        for (end = slash + 1; isPlace(text[end]) || isDigit(text[end]);)
            ++end;
        denominatorPlaces = end - slash - 1;
        for (int i = 1; i <= MOST_FIXED_DENOMINATOR_DIGITS && isDigit(text[slash + i]); ++i)
            fixedDenominator = fixedDenominator * 10 + (text[slash + i] - '0');
    }

    bool exists() const { return begin >= 0; }
};

/// What a format asks for. Formats come from documents: they hold anything and are of any length.
struct Layout {
    FractionField fraction;
    int pointAt = -1;
    int exponentAt = -1;
    int wholePlaces = 0;
    int decimalPlaces = 0;
    /// The decimal places up to the last "0": they always show a digit.
    int fixedDecimalPlaces = 0;
    int exponentPlaces = 0;
    int percents = 0;
    /// The whole places behind the first ",". Left of it there is another after every `groupSize` digits, unless that is 0.
    int placesBehindComma = 0;
    int groupSize = 0;

    explicit Layout(AbstractString<unsigned short> const& format)
        : fraction(format)
    {
        Format const text = format.value();
        int commas = 0;
        for (int i = 0; text[i]; ++i) {
            unsigned short const c = text[i];
            if (c == '%')
                ++percents;
            else if (fraction.exists() && i >= fraction.begin)
                continue;
            else if (isPlace(c))
                countPlace(c, commas);
            else if (startsExponent(text + i))
                exponentAt = i;
            else if (pointAt < 0 && exponentAt < 0 && c == '.' && touchesPlace(text, i))
                pointAt = i;
            else if (pointAt < 0 && exponentAt < 0 && c == ',' && touchesPlace(text, i))
                ++commas;
        }
    }

    bool isDecimal(int at) const { return pointAt >= 0 && at > pointAt; }
    bool isExponent(int at) const { return exponentAt >= 0 && at > exponentAt; }

private:
    void countPlace(unsigned short place, int commas)
    {
        if (exponentAt >= 0) {
            ++exponentPlaces;
        } else if (pointAt >= 0) {
            ++decimalPlaces;
            if (place == '0')
                fixedDecimalPlaces = decimalPlaces;
        } else {
            ++wholePlaces;
            placesBehindComma += commas > 0;
            groupSize += commas == 1;
        }
    }

    /// An "E" that no place follows is text, as in "0.00 EUR".
    bool startsExponent(Format at) const
    {
        if ((*at != 'E' && *at != 'e') || exponentAt >= 0 || decimalPlaces == 0)
            return false;
        return isPlace(at[1]) || ((at[1] == '+' || at[1] == '-') && isPlace(at[2]));
    }
};

/// 0.d1d2d3... times ten to the power of `point`, with zeros behind the digits that count.
struct Decimal {
    static constexpr int DIGITS = 16;

    char digits[DIGITS + 1] = {};
    int point = 0;

    explicit Decimal(double magnitude)
    {
        int sign;
        SYSecvt(digits, sizeof digits, DIGITS, &point, &sign, magnitude);
    }

    /// Any index will do.
    char digit(int index) const { return index >= 0 && index < DIGITS ? digits[index] : '0'; }
    void round(int position) { point += NumberFormatter::roundValue(digits, DIGITS, position); }
};

/// A number ready to be shown: 3.25, or 3 and 1/4, or 0 and 13/4. A denominator of 0 means that there is no fraction.
struct MixedNumber {
    double whole;
    long long numerator = 0;
    long long denominator = 0;
};

MixedNumber withFraction(double magnitude, Layout const& layout)
{
    FractionField const& field = layout.fraction;
    double whole = std::floor(magnitude);
    int numerator = 0;
    int denominator = field.fixedDenominator;
    if (denominator > 0)
        numerator = static_cast<int>((magnitude - whole) * denominator + 0.5);
    else
        NumberFormatter::calculateFraction(magnitude, field.denominatorPlaces, &numerator, &denominator);
    if (numerator > 0 && numerator == denominator) {
        ++whole;
        numerator = 0;
    }
    if (layout.wholePlaces > 0)
        return {whole, numerator, numerator > 0 ? denominator : 0};

    // With no places of its own the whole number goes into the numerator, unless it is too big for that.
    denominator = std::max(denominator, 1);
    if (whole * denominator + numerator >= 0x1p63)
        return {whole};
    return {0, static_cast<long long>(whole) * denominator + numerator, denominator};
}

/// Writes one number along its format.
class NumberWriter {
public:
    NumberWriter(MixedNumber const& number, bool minus, Layout const& layout, WString& out)
        : m_layout(layout)
        , m_number(number)
        , m_decimal(number.whole)
        , m_wholePlacesLeft(layout.wholePlaces)
        , m_minus(minus)
        , m_out(out)
    {
        if (layout.exponentAt >= 0) {
            m_decimal.round(layout.wholePlaces + layout.decimalPlaces);
            m_exponent = number.whole == 0 ? 0 : m_decimal.point - layout.wholePlaces;
            m_decimal.point -= m_exponent;
        } else if (number.whole != 0) {
            m_decimal.round(m_decimal.point + layout.decimalPlaces);
        } else if (!layout.fraction.exists() || number.denominator > 0) {
            // Only a "0" of the format shows a zero. But "# ?/?" writes one when there is no fraction either.
            m_decimal.point = 0;
        }
        m_lastDecimal = m_decimal.point + layout.fixedDecimalPlaces - 1;
        int const shown = std::min(m_decimal.point + layout.decimalPlaces, Decimal::DIGITS);
        if (number.whole != 0 && shown > 0)
            m_lastDecimal = std::max(m_lastDecimal, NumberFormatter::lastSignificantDigit(m_decimal.digits, shown));
    }

    void write(Format format)
    {
        for (int i = 0; format[i]; ++i) {
            unsigned short const c = format[i];
            if (i == m_layout.fraction.begin) {
                writeFraction();
                i = m_layout.fraction.end - 1;
            } else if (isPlace(c)) {
                writePlace(c, i);
            } else if (i == m_layout.pointAt) {
                m_pointPending = true;
            } else if (i == m_layout.exponentAt) {
                m_pointPending = false;
                m_out.append(c).append(m_exponent < 0 ? '-' : '+');
            } else if (c == '@' || (c == ',' && !m_digitWritten && touchesPlace(format, i))) {
                continue; // no text to show, or no digits yet to keep apart
            } else {
                if (c == '%' || c == '/')
                    m_pointPending = false;
                m_out.append(c);
            }
        }
    }

private:
    void writePlace(unsigned short place, int at)
    {
        if (m_layout.fraction.exists() && at > m_layout.fraction.begin)
            return;
        begin();
        if (m_layout.isExponent(at))
            writeExponent();
        else if (m_layout.isDecimal(at))
            writeDecimal(place);
        else
            writeWhole(place);
    }

    /// Once, before the first place: the sign and the digits for which the format has no places.
    void begin()
    {
        if (m_begun)
            return;
        m_begun = true;
        if (m_minus)
            m_out.append('-');
        for (int left = m_decimal.point; left > m_layout.wholePlaces; --left)
            writeWholeDigit(left);
    }

    /// `left` counts the whole digits from this one on.
    void writeWholeDigit(int left)
    {
        m_out.append(m_decimal.digit(m_decimal.point - left));
        m_digitWritten = true;
        int const toComma = left - 1 - m_layout.placesBehindComma;
        if (m_layout.groupSize > 0 && toComma > 0 && toComma % m_layout.groupSize == 0)
            m_out.append(',');
    }

    void writeWhole(unsigned short place)
    {
        int const left = m_wholePlacesLeft--;
        if (left <= m_decimal.point)
            writeWholeDigit(left);
        else if (place != '#')
            m_out.append(place == '0' ? '0' : ' ');
    }

    void writeDecimal(unsigned short place)
    {
        int const index = m_decimal.point + m_decimalsWritten++;
        if (index > m_lastDecimal) {
            if (place == '?')
                m_out.append(' ');
            return;
        }
        if (m_pointPending)
            m_out.append('.');
        m_pointPending = false;
        m_out.append(m_decimal.digit(index));
        m_digitWritten = true;
    }

    void writeExponent()
    {
        if (!m_exponentWritten)
            m_out.appendInteger(std::abs(m_exponent), m_layout.exponentPlaces);
        m_exponentWritten = true;
    }

    void writeFraction()
    {
        begin();
        if (m_number.denominator > 0)
            m_out.appendInteger(m_number.numerator).append('/').appendInteger(m_number.denominator);
    }

    Layout const& m_layout;
    MixedNumber const& m_number;
    Decimal m_decimal;
    int m_exponent = 0;
    /// The last digit behind the point that is written; places after it stay empty.
    int m_lastDecimal;

    int m_wholePlacesLeft;
    int m_decimalsWritten = 0;
    bool m_minus;
    bool m_begun = false;
    bool m_digitWritten = false;
    bool m_exponentWritten = false;
    /// A point is written only with a digit behind it.
    bool m_pointPending = false;
    WString& m_out;
};

}

int NumberFormatter::formatNumber(double value, unsigned short const* format, bool writeMinus, WString& out)
{
    if (out.holds(format))
        return formatNumber(value, WString(format).value(), writeMinus, out);
    AbstractString<unsigned short> const whole(format);
    if (whole.length() == 0)
        return 1;
    if (*format == '[') {
        auto const is = [&](Format token) { return whole.equals(token); };
        if (is(NumFormat_Boolean())) {
            loadLocalString(value != 0 ? LOCAL_TRUE : LOCAL_FALSE, out);
            return 1;
        }
        if (is(NumFormat_General())) {
            double const magnitude = std::fabs(value);
            bool const plain = magnitude < PLAIN_LIMIT && (magnitude == 0 || magnitude >= LEAST_PLAIN);
            return formatNumber(value, plain ? utf16<"0.#########"> : utf16<"0.######E00">, writeMinus, out);
        }
        if (is(NumFormat_Scientific_Upper()) || is(NumFormat_Scientific_Lower()) || is(NumFormat_LeftBar()) || is(NumFormat_CenterBar())
            || is(NumFormat_RightBar()))
            return 0;
    }

    Layout const layout(whole);
    for (int i = 0; i < layout.percents; ++i)
        value *= 100;
    bool const minus = writeMinus && value < 0;
    if (!std::isfinite(value)) {
        if (minus)
            out.append('-');
        out.append(std::isnan(value) ? "NaN" : "Infinity");
        return 1;
    }
    double const magnitude = std::fabs(value);
    MixedNumber const number = layout.fraction.exists() ? withFraction(magnitude, layout) : MixedNumber{magnitude};
    NumberWriter(number, minus, layout, out).write(format);
    return 1;
}

int NumberFormatter::formatDecimalNumber(double value, unsigned short const* suffix, int decimals, WString& out)
{
    constexpr int MOST_DECIMALS = 9;
    constexpr int MOST_DECIMALS_NEAR_ZERO = 8;
    constexpr int POWERS[MOST_DECIMALS + 1] = {1, 10, 100, 1000, 10000, 100000, 1000000, 10000000, 100000000, 1000000000};

    if (out.holds(suffix))
        return formatDecimalNumber(value, WString(suffix).value(), decimals, out);
    int places = std::clamp(decimals, 0, MOST_DECIMALS);
    double const magnitude = std::fabs(value);
    if (!(magnitude * POWERS[places] + 0.5 < 0x1p63)) {
        out.appendDouble(value, places).append(suffix);
        return 1;
    }
    auto const scaled = [=](int power) { return static_cast<long long>(magnitude * POWERS[power] + 0.5); };
    long long rounded = scaled(places);
    if (magnitude > 0 && places > 0 && places < MOST_DECIMALS_NEAR_ZERO) {
        // Near zero the digits that count lie further behind the point.
        long long const enough = POWERS[places - 1];
        while (rounded < enough && places < MOST_DECIMALS_NEAR_ZERO)
            rounded = scaled(++places);
    }

    if (value < 0 && rounded != 0)
        out.append('-');
    out.appendInteger(rounded / POWERS[places]);
    if (long long part = rounded % POWERS[places]; part != 0) {
        for (; part % 10 == 0; part /= 10)
            --places;
        out.append('.').appendInteger(part, places);
    }
    out.append(suffix);
    return 1;
}

bool NumberFormatter::roundValue(char* digits, int length, int position)
{
    if (position < 0 || position >= length || digits[position] < '5')
        return false;
    std::fill(digits + position, digits + length, '0');
    while (--position >= 0 && digits[position] == '9')
        digits[position] = '0';
    if (position >= 0) {
        ++digits[position];
        return false;
    }
    std::copy_backward(digits, digits + length - 1, digits + length);
    digits[0] = '1';
    return true;
}

int NumberFormatter::lastSignificantDigit(char* digits, int length)
{
    int last = 0;
    for (int i = 0; i < length && digits[i]; ++i) {
        if (digits[i] != '0')
            last = i;
    }
    return last;
}

void NumberFormatter::calculateFraction(double value, int placeholders, int* numerator, int* denominator)
{
    constexpr int MOST_STEPS = 99;
    constexpr double MOST_QUOTIENT = 10000;

    *numerator = 0;
    *denominator = 0;
    double const magnitude = std::fabs(value);
    double const fraction = magnitude - std::floor(magnitude);
    // Denominators stay below this power of ten. It is cut to 16 bits, so with five places they stay below 34,464, with six below 16,960.
    unsigned short limit = 1;
    for (int i = 0; i < placeholders && limit != 0; ++i)
        limit = static_cast<unsigned short>(limit * 10);
    if (limit <= 1 || !(fraction > 0))
        return;

    // Continued fractions: each step takes the next quotient and gives a closer h/d. Quotients and limit keep all of it within int.
    int h = 0, d = 1, previousH = 1, previousD = 0;
    double rest = fraction, previousRest = 1;
    for (int step = 1; step <= MOST_STEPS && rest > 0; ++step) {
        double const quotient = std::trunc(previousRest / rest);
        if (quotient > MOST_QUOTIENT)
            break;
        int const a = static_cast<int>(quotient);
        int const nextH = a * h + previousH;
        int const nextD = a * d + previousD;
        if (nextD >= limit) {
            // This fraction is within the limit and may be closer than h/d.
            if (nextD == limit && (placeholders == 2 || placeholders == 3)
                && std::fabs(fraction - double(nextH - h) / (nextD - d)) < std::fabs(fraction - double(h) / d)) {
                h = nextH - h;
                d = nextD - d;
            }
            break;
        }
        previousH = std::exchange(h, nextH);
        previousD = std::exchange(d, nextD);
        previousRest = std::exchange(rest, previousRest - quotient * rest);
    }
    if (h > 0) {
        *numerator = h;
        *denominator = d;
    }
}

}
