/*
 * Answers questions about the clock and the time zone with the C library's time functions. The
 * first two calls leave the conversion of the fields, and the result, to Date.
 */
#include "rq_core/util/SystemTime.h"

#include "rq_core/util/Date.h"
#include "rq_core/util/Exception.h"

#include <cstring>

using qel::Date;

namespace {

/// Cuts a name that is too long.
template<std::size_t SIZE>
void copyName(char (&to)[SIZE], int index)
{
    // The name is missing for a moment whenever another thread computes local time.
    char const* name = tzname[index];
    while (!name) {
        tzset();
        name = tzname[index];
    }
    // strncpy() writes no final zero when the name fills the space, so the next line sets one.
    std::strncpy(to, name, SIZE - 1);
    to[SIZE - 1] = 0;
}

}

int GetSystemTime(_SYSTEMTIME* fields)
{
    std::time_t const now = std::time(nullptr);
    std::tm utc{};
    gmtime_r(&now, &utc);
    return Date::AnsiTMToSystemTime(&utc, fields);
}

int GetLocalTime(_SYSTEMTIME* fields)
{
    std::time_t const now = std::time(nullptr);
    std::tm local{};
    localtime_r(&now, &local);
    return Date::AnsiTMToSystemTime(&local, fields);
}

int GetTimeZoneInformation(TIMEZONEINFOtag* zone)
{
    tzset();
    // tzset() has set `timezone` to the seconds west of UTC: one hour east is -3600, which gives a
    // bias of -60 minutes.
    zone->bias = static_cast<int>(timezone / 60);
    copyName(zone->standardName, 0);
    zone->standardBias = 0;
    copyName(zone->daylightName, 1);
    zone->daylightBias = -60;
    return daylight ? 2 : 1;
}

unsigned int GetTickCount()
{
    try {
        return Date::getTickCount();
    } catch (qel::Exception const&) {
        return 0;
    }
}
