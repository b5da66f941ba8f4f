#pragma once

#include "io/Stream.h"

namespace qel {

/// The buffer under the buffered input streams: a subclass only says where the bytes come from, and what close() does.
class AbstractBufferedInputStream : public InputStream {
public:
    /// The size is kept between 256 bytes and 16 MiB.
    explicit AbstractBufferedInputStream(int bufferSize);
    AbstractBufferedInputStream(AbstractBufferedInputStream const&) = delete;
    AbstractBufferedInputStream& operator=(AbstractBufferedInputStream const&) = delete;
    ~AbstractBufferedInputStream() override;

    /// The bytes in the buffer; the source is not asked.
    int available() override { return static_cast<int>(m_dataEnd - m_position); }
    short read() override;
    /// Reads on until all bytes are there or the source has no more.
    int read(unsigned char* buffer, int count) override;
    int skip(int count) override;

protected:
    /// Up to `count` bytes from the source; a result below 1 ends it.
    virtual int readInput(unsigned char* buffer, int count) = 0;
    /// Asks the source once for as many bytes as the buffer has room for; those not read yet are kept.
    void fillBuffer();

    unsigned char* m_buffer;
    unsigned char* m_position;
    unsigned char* m_dataEnd;
    unsigned char* m_bufferEnd;
};

}
