#pragma once

#include "rq_core/program/SimpleLog.h"
#include "rq_core/util/WString.h"

namespace qel {

class DebugOutputStream;
class OutputStream;

/// Writes its UTF-16 messages to a stream, in UTF-8 and a block each. 8-bit messages only join the log's text. The
/// stream stays the caller's and open.
class OutputStreamLog : public SimpleLog {
public:
    explicit OutputStreamLog(OutputStream& target)
        : m_target(&target)
    {
    }
    /// Tells the stream the level of every message.
    explicit OutputStreamLog(DebugOutputStream& target);
    ~OutputStreamLog() override;

protected:
    using SimpleLog::writeMessage;
    void writeMessage(tagUQLOGLEVEL level, unsigned short const* text, unsigned int length) override;

private:
    OutputStream* m_target;
    /// The target again, if it is one.
    DebugOutputStream* m_debugStream = nullptr;
    WString m_message;
};

}
