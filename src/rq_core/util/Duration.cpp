/*
 * Keeps a length of time as optional fields under one sign, filled from numbers by the
 * constructors or from text by parseDurationString(). Comparing and hashing read a missing field
 * as 0, while toString() writes just the fields that are set. So 'P1D' and 'P1DT0H' are equal but
 * print differently.
 */
#include "rq_core/util/Duration.h"

#include "rq_core/util/Exception.h"
#include "rq_core/util/NumberText.h"

#include <cmath>
#include <limits>

namespace qel {

namespace {

/// How far a text has been read: its fields come in this order.
enum Place { START, YEARS, MONTHS, DAYS, TIME, HOURS, MINUTES, SECONDS };

[[noreturn]] void fail()
{
    throw IllegalArgumentException("Invalid duration string");
}

int signOf(int value)
{
    // Zero counts as positive: Duration(0, -5) is 'P0Y5M'.
    return value < 0 ? -1 : 1;
}

int magnitudeOf(int value)
{
    // INT_MIN has no positive counterpart in an int, so it is raised by one first and gives
    // 2147483647.
    return std::abs(std::max(value, -INT_MAX));
}

/// A field that was cleared still holds its old value.
template<typename T>
T valueOf(SettableValue<T> const& field)
{
    return field.isSet() ? field.value() : 0;
}

void appendField(String& text, SettableValue<int> const& field, char designator)
{
    if (field.isSet())
        text.appendInteger(field.value()).append(designator);
}

}

Duration::Duration(int years, int months, int days, int hours, int minutes, int seconds)
    : Duration(years, months, days, hours, minutes, static_cast<double>(seconds))
{
}

Duration::Duration(int years, int months, int days, int hours, int minutes, double seconds)
    : Duration(days, hours, minutes, seconds)
{
    // The constructor called above took the sign from `days`; here `years` decides, even when it
    // is 0.
    m_sign = signOf(years);
    m_years.set(magnitudeOf(years));
    m_months.set(magnitudeOf(months));
}

Duration::Duration(int days, int hours, int minutes, int seconds)
    : Duration(days, hours, minutes, static_cast<double>(seconds))
{
}

Duration::Duration(int days, int hours, int minutes, double seconds)
    : m_sign(signOf(days))
{
    m_days.set(magnitudeOf(days));
    m_hours.set(magnitudeOf(hours));
    m_minutes.set(magnitudeOf(minutes));
    m_seconds.set(static_cast<float>(std::fabs(seconds)));
}

Duration::Duration(int years, int months)
    : m_sign(signOf(years))
{
    m_years.set(magnitudeOf(years));
    m_months.set(magnitudeOf(months));
}

Duration::~Duration() = default;

int Duration::hashCode() const
{
    // INT_MAX would round up to 2147483648 as a float, and converting that to int is undefined.
    constexpr float MOST_SECONDS = 2147483520; // the last float that is an int
    int const seconds = static_cast<int>(std::fmin(valueOf(m_seconds), MOST_SECONDS));
    // Equal durations must hash alike, so missing fields go in as 0, as in equals(). Dropping the
    // fraction only makes 6.2 and 6.9 seconds share a hash.
    return m_sign | valueOf(m_years) | valueOf(m_months) | valueOf(m_days) | valueOf(m_hours) | valueOf(m_minutes) | seconds;
}

bool Duration::equals(Object const& other) const
{
    if (this == &other)
        return true;
    auto const* duration = dynamic_cast<Duration const*>(&other);
    auto const same = [=, this](auto field) { return valueOf(duration->*field) == valueOf(this->*field); };
    // The null test must come first, since same() dereferences `duration`. Fields are compared one
    // by one without carrying: 'PT60M' is not equal to 'PT1H'.
    return duration && duration->m_sign == m_sign && same(&Duration::m_years) && same(&Duration::m_months) && same(&Duration::m_days)
        && same(&Duration::m_hours) && same(&Duration::m_minutes) && same(&Duration::m_seconds);
}

String const& Duration::toString() const
{
    String& text = getToStringBuf();
    text.append(m_sign < 0 ? "-P" : "P");
    int const empty = text.length();
    appendField(text, m_years, 'Y');
    appendField(text, m_months, 'M');
    appendField(text, m_days, 'D');
    // The 'T' tells minutes from months: 'PT5M' against 'P5M'.
    if (m_hours.isSet() || m_minutes.isSet() || m_seconds.isSet())
        text.append('T');
    appendField(text, m_hours, 'H');
    appendField(text, m_minutes, 'M');
    if (m_seconds.isSet())
        text.appendDouble(m_seconds.value()).append('S');
    // Without any field the text would end at the 'P'; a duration read from an empty text prints
    // as 'P0Y'.
    if (text.length() == empty)
        text.append("0Y");
    return text;
}

void Duration::parseDurationString(unsigned short const* text)
{
    // Clears everything first, so that no field of an earlier value survives a text that leaves it
    // out.
    m_sign = 0;
    m_years = m_months = m_days = m_hours = m_minutes = {};
    m_seconds = {};
    if (!text || !*text)
        return;

    m_sign = *text == '-' ? -1 : 1;
    if (m_sign < 0)
        ++text;
    if (*text++ != 'P')
        fail();

    Place place = START;
    double number = 0;
    auto const take = [&]<typename T>(SettableValue<T>& field, Place at) {
        // `place` may only grow, which refuses repeated and misplaced fields: in 'P1D2M' DAYS is
        // already past MONTHS. 'P1H' has the right order but lacks the 'T', which needsTime
        // catches. The limit keeps the cast below defined.
        bool const needsTime = at > TIME && place < TIME;
        if (place >= at || needsTime || number > static_cast<double>(std::numeric_limits<T>::max()))
            fail();
        field.set(static_cast<T>(number));
        place = at;
    };
    while (*text) {
        // A second 'T' fails this test and is then refused as a non-digit.
        if (*text == 'T' && place < TIME) {
            place = TIME;
            ++text;
            continue;
        }
        // Each number must begin with a digit, so a sign or a point in front is refused before the
        // conversion.
        if (*text < '0' || *text > '9')
            fail();
        number = CPPUTILFloatFromString<double>(text, -1, &text);
        // If the text ends right after a number, this reads the terminator, and the default case
        // throws before the loop can look beyond it.
        switch (*text++) {
        case 'Y':
            take(m_years, YEARS);
            break;
        case 'M':
            // In 'P1MT1M' the first 'M' comes while `place` is START and means months; the 'T'
            // raises it to TIME, so the second means minutes.
            if (place < TIME)
                take(m_months, MONTHS);
            else
                take(m_minutes, MINUTES);
            break;
        case 'D':
            take(m_days, DAYS);
            break;
        case 'H':
            take(m_hours, HOURS);
            break;
        case 'S':
            take(m_seconds, SECONDS);
            break;
        default:
            fail();
        }
    }
}

}
