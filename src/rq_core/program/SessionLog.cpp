/*
 * Hands the collected text to the log in one call; if that throws, text and level stay.
 */
#include "rq_core/program/SessionLog.h"

namespace qel {

SessionLog::~SessionLog() = default;

void SessionLog::clearMessage()
{
    m_message.setLength(0);
    m_level = UQLOGLEVEL_INFO;
}

void SessionLog::flushMessage()
{
    if (m_message.length() == 0)
        return;
    if (m_log)
        m_log->message(m_level, m_message.value());
    clearMessage();
}

}
