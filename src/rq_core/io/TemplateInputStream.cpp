/*
 * Expands %name% while the stream is read. expand() hands out the current value byte by byte;
 * outside a value it reads the source until a plain byte or a complete name turns up. Single and
 * block reads both draw on it, so they share one position.
 */
#include "rq_core/io/TemplateInputStream.h"

namespace qel {

namespace {

constexpr int BUFFER_SIZE = 4096;

}

TemplateInputStream::TemplateInputStream(InputStream& source, Attributes& attributes)
    : AbstractBufferedInputStream(BUFFER_SIZE)
    , m_source(&source)
    , m_attributes(&attributes)
{
}

short TemplateInputStream::read()
{
    // The buffer may hold bytes that read(buffer, count) has left.
    return buffered() > 0 ? *m_position++ : expand();
}

int TemplateInputStream::readInput(unsigned char* buffer, int count)
{
    int done = 0;
    for (short byte; done < count && (byte = expand()) != -1; ++done)
        buffer[done] = static_cast<unsigned char>(byte);
    return done;
}

short TemplateInputStream::expand()
{
    for (;;) {
        if (m_valueIndex >= 0) {
            // The value ends at its first zero.
            if (char const byte = m_value.value()[m_valueIndex]; byte != 0) {
                ++m_valueIndex;
                // Without the cast, a byte 0xFF could come out as -1, which means the end.
                return static_cast<unsigned char>(byte);
            }
            m_value.setLength(0);
            m_valueIndex = -1;
        }
        short byte = m_source->read();
        if (byte != '%')
            return byte;
        String name;
        while ((byte = m_source->read()) != '%') {
            if (byte == -1)
                return -1;
            name.append(static_cast<char>(byte));
        }
        if (name.length() == 0)
            return '%';
        m_value = m_attributes->getValue(name);
        // The next round starts on the value. An empty one ends there at once, and a "%" within a
        // value is not expanded.
        m_valueIndex = 0;
    }
}

}
