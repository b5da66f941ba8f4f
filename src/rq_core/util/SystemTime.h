#pragma once

#include "rq_core/iface/SharedRecords.h"

// The clock and the time zone with the names, records and results that callers of Windows know. Any thread may ask.

extern "C" {

/// Now, in UTC and whole seconds. Returns 0.
int GetSystemTime(_SYSTEMTIME* fields);
/// Now, in local time and whole seconds. Returns 0.
int GetLocalTime(_SYSTEMTIME* fields);
/// Returns 2 when the zone has daylight saving time or once had it, as in Japan, else 1.
int GetTimeZoneInformation(TIMEZONEINFOtag* zone);
/// Milliseconds of the wall clock; wraps around. 0 when there is no clock.
unsigned int GetTickCount();
}
