#pragma once

#include "rq_core/program/SimpleLog.h"

namespace qel {

/// Holds one message back until it is complete. What was not flushed is dropped with it. One thread at a time.
class SessionLog {
public:
    /// Without a log, flushed messages are dropped.
    SessionLog() = default;
    /// The log stays the caller's.
    explicit SessionLog(SimpleLog& log)
        : m_log(&log)
    {
    }
    virtual ~SessionLog();

    /// To be filled by its user.
    String& message() { return m_message; }
    tagUQLOGLEVEL level() const { return m_level; }
    void setLevel(tagUQLOGLEVEL level) { m_level = level; }

    /// Begins a new message, an info.
    void clearMessage();
    /// Hands the message to the log and begins a new one. Does nothing when it is empty.
    void flushMessage();

private:
    SimpleLog* m_log = nullptr;
    String m_message;
    tagUQLOGLEVEL m_level = UQLOGLEVEL_INFO;
};

}
