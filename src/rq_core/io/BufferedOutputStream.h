#pragma once

#include "rq_core/io/Stream.h"

#include <memory>

namespace qel {

/// Collects small writes and passes large ones on without a copy. The destination stays the caller's, but close() closes it.
class BufferedOutputStream : public OutputStream, public StreamInfo {
public:
    /// Blocks of `threshold` bytes or more are written at once when the buffer is empty.
    explicit BufferedOutputStream(OutputStream& destination, int bufferSize = 0x4000, int threshold = 0x4000);
    BufferedOutputStream(BufferedOutputStream const&) = delete;
    BufferedOutputStream& operator=(BufferedOutputStream const&) = delete;
    ~BufferedOutputStream() override;

    /// Later writes throw code 257.
    void close() override;
    /// Flushes the destination, too, unless the buffer is empty.
    void flush() override;
    void write(int byte) override
    {
        if (m_position >= m_bufferEnd)
            makeRoom();
        *m_position++ = static_cast<unsigned char>(byte);
    }
    void write(unsigned char const* data, int count) override;
    File const* file() override { return m_destinationInfo ? m_destinationInfo->file() : nullptr; }

private:
    int buffered() const { return static_cast<int>(m_position - m_buffer.get()); }
    void checkOpen() const;
    void makeRoom();
    /// Writes the buffer and `more` bytes that were put behind its content.
    void writeBuffer(int more = 0);

    OutputStream* m_destination;
    StreamInfo* m_destinationInfo;
    int m_threshold;
    std::unique_ptr<unsigned char[]> m_buffer;
    unsigned char* m_position;
    unsigned char* m_bufferEnd;
    bool m_isOpen = true;
};

}
