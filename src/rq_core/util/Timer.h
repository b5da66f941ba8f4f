#pragma once

#include <sys/time.h>

namespace qel {

class String;

/// A stopwatch that adds up the time between start() and stop(). The totals leave out an interval that still runs.
class Timer {
public:
    /// Does nothing while the timer runs.
    void start();
    void stop();
    /// Stops the timer and forgets the totals.
    void reset() { *this = {}; }

    long long getElapsedSeconds() const { return m_seconds; }
    /// What is left beside the whole seconds.
    long long getElapsedMicroseconds() const { return m_microseconds; }
    long long getTotalMicroseconds() const { return m_seconds * 1'000'000 + m_microseconds; }

    /// Appends the total as 5.007s, 0:01:15.2 or 1:02:05, depending on its size. Digits are cut off, never rounded.
    void formatElapsedTime(String& text) const;

private:
    bool m_isRunning = false;
    timeval m_start = {};
    long long m_seconds = 0;
    long long m_microseconds = 0;
};

}
