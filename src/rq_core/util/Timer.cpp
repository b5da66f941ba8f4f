/*
 * Keeps totals of wall-clock time and writes them as text. stop() adds one interval to them, and
 * formatElapsedTime() reads only what has been added so far.
 */
#include "rq_core/util/Timer.h"

#include "rq_core/util/String.h"

namespace qel {

void Timer::start()
{
    if (m_isRunning)
        return;
    m_isRunning = true;
    gettimeofday(&m_start, nullptr);
}

void Timer::stop()
{
    if (!m_isRunning)
        return;
    m_isRunning = false;
    timeval now;
    gettimeofday(&now, nullptr);
    if (timercmp(&now, &m_start, <))
        return; // the clock was set back
    timeval interval;
    timersub(&now, &m_start, &interval);
    m_seconds += interval.tv_sec;
    m_microseconds += interval.tv_usec;
    // Both parts are below one million before the addition, so one carry is enough: 700,000 +
    // 600,000 becomes one second and 300,000.
    if (m_microseconds >= 1'000'000) {
        m_microseconds -= 1'000'000;
        ++m_seconds;
    }
}

void Timer::formatElapsedTime(String& text) const
{
    unsigned int const seconds = static_cast<unsigned int>(m_seconds);
    unsigned int const microseconds = static_cast<unsigned int>(m_microseconds);
    if (seconds < 60) {
        text.appendInteger(seconds).append('.').appendInteger(microseconds / 1000, 3).append('s');
        return;
    }
    text.appendInteger(seconds / 3600).append(':').appendInteger(seconds / 60 % 60, 2).append(':').appendInteger(seconds % 60, 2);
    if (seconds < 3600)
        text.append('.').appendInteger(microseconds / 100'000);
}

}
