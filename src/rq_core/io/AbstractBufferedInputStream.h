#pragma once

#include "rq_core/io/Stream.h"

#include <algorithm>

namespace qel {

/// The size of a buffer for which `size` was asked: 256 bytes at least, 16 MiB at most.
constexpr int allowedBufferSize(int size)
{
    return std::clamp(size, 256, 0x1000000);
}

/// A base for input streams with a buffer. A subclass writes readInput(), which fetches the bytes, and close().
class AbstractBufferedInputStream : public InputStream {
public:
    explicit AbstractBufferedInputStream(int bufferSize);
    AbstractBufferedInputStream(AbstractBufferedInputStream const&) = delete;
    AbstractBufferedInputStream& operator=(AbstractBufferedInputStream const&) = delete;
    ~AbstractBufferedInputStream() override;

    /// The number of bytes in the buffer; the source is not asked.
    int available() override { return buffered(); }
    short read() override;
    /// Reads on until all `count` bytes are there or the source has ended. 0 at the end.
    int read(unsigned char* buffer, int count) override;
    int skip(int count) override;

protected:
    /// Reads up to `count` bytes from the source and returns their number. Below 1 means that it has ended.
    virtual int readInput(unsigned char* buffer, int count) = 0;
    /// Fills the buffer behind the bytes that were not read yet, with one call of readInput().
    void fillBuffer();
    int buffered() const { return static_cast<int>(m_dataEnd - m_position); }

    unsigned char* m_buffer;
    unsigned char* m_position;
    unsigned char* m_dataEnd;
    unsigned char* m_bufferEnd;
};

}
