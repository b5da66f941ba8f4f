/*
 * Serves reads from a buffer that a subclass fills from its source. The bytes between m_position
 * and m_dataEnd are there but unread; reads take them from the front and call fillBuffer() once
 * none are left. A refill that brings nothing counts as the end of the input.
 */
#include "rq_core/io/AbstractBufferedInputStream.h"

#include <algorithm>
#include <cstring>

namespace qel {

AbstractBufferedInputStream::AbstractBufferedInputStream(int bufferSize)
{
    int const size = allowedBufferSize(bufferSize);
    m_buffer = new unsigned char[static_cast<std::size_t>(size)];
    m_position = m_buffer;
    m_dataEnd = m_buffer;
    m_bufferEnd = m_buffer + size;
}

AbstractBufferedInputStream::~AbstractBufferedInputStream()
{
    delete[] m_buffer;
}

void AbstractBufferedInputStream::fillBuffer()
{
    int const left = buffered();
    // The old and the new place may overlap, which memmove() allows and memcpy() does not.
    std::memmove(m_buffer, m_position, static_cast<std::size_t>(left));
    m_position = m_buffer;
    m_dataEnd = m_buffer + left;
    int const room = static_cast<int>(m_bufferEnd - m_dataEnd);
    // A buffer full of unread bytes has no room, so the source isn't asked. A negative result
    // counts as 0, or m_dataEnd would move back.
    if (room > 0)
        m_dataEnd += std::max(readInput(m_dataEnd, room), 0);
}

short AbstractBufferedInputStream::read()
{
    if (m_position == m_dataEnd)
        fillBuffer();
    // The bytes are unsigned: 0xFF comes back as 255, distinct from the -1 of the end.
    return m_position == m_dataEnd ? -1 : *m_position++;
}

int AbstractBufferedInputStream::read(unsigned char* buffer, int count)
{
    int done = 0;
    while (done < count) {
        if (m_position == m_dataEnd)
            fillBuffer();
        int const part = std::min(count - done, buffered());
        if (part == 0)
            break;
        std::memcpy(buffer + done, m_position, static_cast<std::size_t>(part));
        m_position += part;
        done += part;
    }
    return done;
}

int AbstractBufferedInputStream::skip(int count)
{
    int done = 0;
    // By way of read(), since a subclass may have a read() of its own.
    while (done < count && read() != -1)
        ++done;
    return done;
}

}
