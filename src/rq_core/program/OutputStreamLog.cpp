/*
 * Turns each UTF-16 message into one UTF-8 line and hands it to the stream in a single write.
 */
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
    // Goes before the write, so that the stream knows the level when the bytes arrive.
    if (m_debugStream)
        m_debugStream->setLogLevel(level);
    // 0xFFFFFFFF becomes -1, which stands for the whole text.
    m_message.setValue(text, 0, static_cast<int>(length));
    m_buffer.setLength(0);
    m_buffer.appendUTF8(m_message.value(), m_message.length()).append('\n');
    m_target->write(m_buffer.bytes(), m_buffer.length());
}

}
