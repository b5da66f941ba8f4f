#include "rq_core/program/OutputStreamLog.h"

#include "rq_core/io/DebugStreams.h"

namespace qel {

OutputStreamLog::OutputStreamLog(DebugOutputStream& target)
    : m_target(&target)
    , m_debugStream(&target)
{
}

OutputStreamLog::~OutputStreamLog() = default;

void OutputStreamLog::writeMessage(tagUQLOGLEVEL level, unsigned short const* text, unsigned int length)
{
    if (m_debugStream)
        m_debugStream->setLogLevel(level);
    // The highest length, -1 as an int, stands for the whole text.
    m_message.setValue(text, 0, static_cast<int>(length));
    m_message.append('\n');
    String const& line = m_message.toString();
    m_target->write(line.bytes(), line.length());
}

}
