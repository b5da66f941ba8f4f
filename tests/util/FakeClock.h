#pragma once

#include <cerrno>
#include <sys/time.h>

/// What the whole program takes for the time of day.
constinit timeval now = {};
/// The error that gettimeofday() gives, or 0.
constinit int clockError = 0;

/// Replaces that of the C library in the whole program.
extern "C" int gettimeofday(timeval* time, void*) noexcept
{
    *time = now;
    errno = clockError;
    return clockError ? -1 : 0;
}
