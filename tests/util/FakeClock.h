#pragma once

#include <cerrno>
#include <sys/time.h>

/// For a program of its own: what the library takes for the time of day.
constinit timeval now = {};
/// The error that asking for it gives, or 0.
constinit int clockError = 0;

/// Stands before the C library's for the whole program.
extern "C" int gettimeofday(timeval* time, void*) noexcept
{
    *time = now;
    errno = clockError;
    return clockError ? -1 : 0;
}
