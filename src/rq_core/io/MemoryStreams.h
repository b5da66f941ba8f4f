#pragma once

#include "rq_core/io/Stream.h"
#include "rq_core/util/String.h"

#include <memory>

namespace qel {

/// Collects what is written to it in a buffer that grows.
class DataBufferOutputStream : public OutputStream {
public:
    explicit DataBufferOutputStream(unsigned int capacity = 1024);

    void close() override { }
    void flush() override { }
    void write(int byte) override;
    void write(unsigned char const* data, int count) override;

    /// Makes the capacity greater than `needed` by doubling it.
    void insureCapacity(unsigned int needed) { growBeyond(needed); }
    /// Puts a zero behind the data, which the next write overwrites.
    void nullTerminate();
    /// The data and a zero behind it, good until the next write.
    unsigned char* dataBuffer();
    /// Counts that zero too.
    unsigned int dataBufferSize();

private:
    std::unique_ptr<unsigned char[]> growBeyond(unsigned long long needed);

    std::unique_ptr<unsigned char[]> m_buffer;
    unsigned int m_size = 0;
    unsigned int m_capacity;
    bool m_isTerminated = false;
};

/// Reads a block of memory, which stays the caller's and is not copied.
class DataBufferInputStream : public InputStream {
public:
    DataBufferInputStream() = default;
    DataBufferInputStream(unsigned char const* data, unsigned int length)
        : m_data(data)
        , m_length(length)
    {
    }

    /// Forgets the block.
    void close() override { open(nullptr, 0); }
    int available() override;
    short read() override { return m_position < m_length ? m_data[m_position++] : -1; }
    /// -1 at the end, also for no bytes.
    int read(unsigned char* buffer, int count) override;
    int skip(int count) override;
    /// Goes on with another block, from its start.
    virtual void open(unsigned char const* data, unsigned int length);

    unsigned char const* dataBuffer() const { return m_data; }
    unsigned int dataBufferSize() const { return m_length; }

private:
    unsigned char const* m_data = nullptr;
    unsigned int m_length = 0;
    unsigned int m_position = 0;
};

/// Appends what is written to it to a String: one of its own or one that is attached, which stays the caller's.
class StringOutputStream : public virtual OutputStream {
public:
    StringOutputStream() = default;
    explicit StringOutputStream(String& text)
        : m_target(&text)
    {
    }
    StringOutputStream(StringOutputStream const&) = delete;
    StringOutputStream& operator=(StringOutputStream const&) = delete;

    void close() override { }
    void flush() override { }
    /// A zero byte is dropped; in a block it is kept.
    void write(int byte) override { m_target->append(static_cast<char>(byte)); }
    void write(unsigned char const* data, int count) override { m_target->append(reinterpret_cast<char const*>(data), count); }

    void attach(String& text);
    /// Goes back to the stream's own text, emptied.
    void detach();
    /// What the bytes are appended to.
    String const& text() const { return *m_target; }

private:
    String m_ownText;
    String* m_target = &m_ownText;
};

/// Drops what is written to it.
class NullOutputStream : public OutputStream {
public:
    void close() override { }
    void flush() override { }
    void write(int) override { }
    void write(unsigned char const*, int) override { }
};

}
