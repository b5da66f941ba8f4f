/*
 * Keeps the listeners free of duplicates and of the log itself, which would otherwise call itself
 * without end.
 */
#include "rq_core/program/MultiLog.h"

namespace qel {

MultiLog::~MultiLog() = default;

void MultiLog::addLogListener(Log& log)
{
    if (&log != this && m_listeners.indexOf(&log) < 0)
        m_listeners.add(&log);
}

void MultiLog::removeLogListener(Log& log)
{
    int const place = m_listeners.indexOf(&log);
    if (place >= 0)
        m_listeners.remove(place);
}

}
