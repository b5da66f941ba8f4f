#pragma once

#include "rq_core/program/SimpleLog.h"

namespace qel {

/// Builds a message piece by piece and logs it as one:
///
///     SessionLog session(log); // a SimpleLog
///     session.message().append("Page ").appendInteger(7).append(" has no text");
///     session.setLevel(UQLOGLEVEL_WARNING);
///     session.flushMessage();
///
/// The message is 8-bit text, which a TextLog or an OutputStreamLog adds to its text() and doesn't write: see Log. A message that isn't
/// flushed is lost. One thread at a time.
class SessionLog {
public:
    /// Without a log all messages are lost.
    SessionLog() = default;
    /// The log stays the caller's.
    explicit SessionLog(SimpleLog& log)
        : m_log(&log)
    {
    }
    virtual ~SessionLog();

    /// The message so far: append to it.
    String& message() { return m_message; }
    tagUQLOGLEVEL level() const { return m_level; }
    void setLevel(tagUQLOGLEVEL level) { m_level = level; }

    /// Begins a new message with the level UQLOGLEVEL_INFO.
    void clearMessage();
    /// Logs the message, unless it is empty, and begins a new one.
    void flushMessage();

private:
    SimpleLog* m_log = nullptr;
    String m_message;
    tagUQLOGLEVEL m_level = UQLOGLEVEL_INFO;
};

}
