#pragma once

#include "rq_core/io/Stream.h"

#include <algorithm>

namespace qel {

/// What the buffered streams make of the size that their user asks for: 256 bytes at least, 16 MiB at most.
constexpr int allowedBufferSize(int size)
{
    return std::clamp(size, 256, 0x1000000);
}

/// The buffer under the buffered input streams: a subclass only says where the bytes come from, and what close() does.
class AbstractBufferedInputStream : public InputStream {
public:
    explicit AbstractBufferedInputStream(int bufferSize);
    AbstractBufferedInputStream(AbstractBufferedInputStream const&) = delete;
    AbstractBufferedInputStream& operator=(AbstractBufferedInputStream const&) = delete;
    ~AbstractBufferedInputStream() override;

    /// The bytes in the buffer; the source is not asked.
    int available() override { return buffered(); }
    short read() override;
    /// Reads on until all bytes are there or the source has no more.
    int read(unsigned char* buffer, int count) override;
    int skip(int count) override;

protected:
    /// Up to `count` bytes from the source; a result below 1 ends it.
    virtual int readInput(unsigned char* buffer, int count) = 0;
    /// Asks the source once for as many bytes as the buffer has room for; those not read yet are kept.
    void fillBuffer();
    int buffered() const { return static_cast<int>(m_dataEnd - m_position); }

    unsigned char* m_buffer;
    unsigned char* m_position;
    unsigned char* m_dataEnd;
    unsigned char* m_bufferEnd;
};

}
