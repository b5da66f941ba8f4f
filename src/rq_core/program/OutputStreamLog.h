#pragma once

#include "rq_core/program/SimpleLog.h"
#include "rq_core/util/WString.h"

namespace qel {

class DebugOutputStream;
class OutputStream;

/// Writes messages to a stream, each with one call and in UTF-8:
///
///     #include "rq_core/program/OutputStreamLog.h"
///     #include "rq_core/program/System.h"
///     #include "rq_core/util/Utf16Literal.h"
///
///     OutputStreamLog log(System::err());
///     log.setThreshold(UQLOGLEVEL_INFO); // until then nothing is written, not even errors
///     log.logInfo(utf16<"Started">);
///
/// Only UTF-16 messages get there. Those in 8 bits and exceptions are added to text(): see Log. The stream stays the caller's and open.
/// Messages are written as they are: in texts from others replace control characters, since a line feed would forge another message.
class OutputStreamLog : public SimpleLog {
public:
    explicit OutputStreamLog(OutputStream& target)
        : m_target(&target)
    {
    }
    /// The stream also gets the level of each message.
    explicit OutputStreamLog(DebugOutputStream& target);
    ~OutputStreamLog() override;

protected:
    using SimpleLog::writeMessage;
    void writeMessage(tagUQLOGLEVEL level, unsigned short const* text, unsigned int length) override;

private:
    OutputStream* m_target;
    /// The target, if it is a DebugOutputStream.
    DebugOutputStream* m_debugStream = nullptr;
    WString m_message;
};

}
