#include "rq_core/io/BufferedOutputStream.h"

#include "rq_core/io/AbstractBufferedInputStream.h"
#include "rq_core/io/Closing.h"
#include "rq_core/io/IOException.h"

#include <algorithm>
#include <utility>

namespace qel {

BufferedOutputStream::BufferedOutputStream(OutputStream& destination, int bufferSize, int threshold)
    : m_destination(&destination)
    , m_destinationInfo(dynamic_cast<StreamInfo*>(&destination))
{
    int const size = allowedBufferSize(bufferSize);
    m_threshold = std::min(threshold, size);
    m_buffer.reset(new unsigned char[static_cast<std::size_t>(size)]);
    m_position = m_buffer.get();
    m_bufferEnd = m_position + size;
}

BufferedOutputStream::~BufferedOutputStream()
{
    if (m_isOpen)
        quietly([this] { BufferedOutputStream::flush(); });
}

void BufferedOutputStream::close()
{
    if (!std::exchange(m_isOpen, false))
        return;
    m_bufferEnd = m_buffer.get(); // write(int) finds no room then, and throws
    closeAfter([this] { flush(); }, *m_destination);
}

void BufferedOutputStream::checkOpen() const
{
    if (!m_isOpen)
        throw IOException(ERR_INVALID_HANDLE, "write: Stream is already closed");
}

void BufferedOutputStream::flush()
{
    if (buffered() == 0)
        return;
    writeBuffer();
    m_destination->flush();
}

void BufferedOutputStream::write(unsigned char const* data, int count)
{
    checkOpen();
    if (count < 1)
        return;
    if (buffered() > 0 && count > m_bufferEnd - m_position) {
        // Fill the buffer up to the threshold first: the destination gets no smaller blocks.
        int const missing = std::max(m_threshold - buffered(), 0);
        std::copy_n(data, missing, m_position);
        writeBuffer(missing);
        data += missing;
        count -= missing;
    }
    if (buffered() == 0 && count >= m_threshold)
        m_destination->write(data, count);
    else
        m_position = std::copy_n(data, count, m_position);
}

void BufferedOutputStream::makeRoom()
{
    checkOpen();
    writeBuffer();
}

void BufferedOutputStream::writeBuffer(int more)
{
    m_destination->write(m_buffer.get(), buffered() + more);
    m_position = m_buffer.get();
}

}
